import { TestBed } from '@angular/core/testing';
import { NEVER, of, type Observable } from 'rxjs';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { address as owner } from '../../../../../test/wallets';
import { provideZerlin } from '../../../../../test/zerlin';
import type { HeldCertificate } from '../reading/held-certificate';
import { ApprovalReader } from './approval-reader';
import { IssuerApprovals } from './issuer-approvals';

type Answer = boolean | 'silent' | 'down';

/** What the chain says of each issuer. */
let chain: Record<string, Answer>;
let questions: string[];
let mostAtOnce: number;

beforeAll(() => import('./approval-reader')); // its first load takes real time
beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockReturnValue();
  localStorage.clear();
  [chain, questions, mostAtOnce] = [{}, [], 0];
});
afterEach(() => vi.useRealTimers());

/** The app after a start. */
function start($address: Observable<string> = of(owner)): IssuerApprovals {
  let running = 0;
  async function call(issuer: string): Promise<boolean> {
    questions.push(issuer);
    mostAtOnce = Math.max(mostAtOnce, ++running);
    const answer = chain[issuer.toLowerCase()] ?? false;
    await new Promise((resolve) => answer !== 'silent' && setTimeout(resolve, 100));
    running--;
    if (answer === 'down') throw new Error('down');
    return answer as boolean;
  }
  const methods = { addressIsApproved: (issuer: string) => ({ call: () => call(issuer) }) };
  const getWalletInstance = async () => ({ contracts: { identityContract: { methods } } });
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({ providers: [provideZerlin({ $address, getWalletInstance })] });
  return TestBed.inject(IssuerApprovals);
}

/** What a page shows of the issuer at first, and what after a while. */
async function read(approvals: IssuerApprovals, issuer: string, time = 1000): Promise<unknown[]> {
  await vi.advanceTimersByTimeAsync(0); // the stored answers are read
  const first = approvals.isApproved('mainnet', issuer);
  await vi.advanceTimersByTimeAsync(time);
  return [first, approvals.isApproved('mainnet', issuer)];
}

it.each<[string, Answer, Answer, unknown[]]>([
  ['an approval holds at the next start', true, true, [true, true]],
  ['an approval holds while the chain is out of reach', true, 'down', [true, true]],
  ['an approval holds while the chain is silent', true, 'silent', [true, true]],
  ['a refusal holds while the chain is out of reach', false, 'down', [false, false]],
  ['an approval can be withdrawn', true, false, [true, false]],
  ['an approval can be given later', false, true, [false, true]],
  ['an outage is no refusal', 'down', 'silent', [undefined, undefined]],
])('%s', async (_, former, current, expected) => {
  chain = { '0xa': former };
  await read(start(), '0xA');
  chain = { '0xa': current };

  expect(await read(start(), '0xa', 20_000)).toEqual(expected);
});

it.each([
  ['approved on one network', [false, undefined, true], 2, true],
  ['refused on one network, while another is out of reach', [false, undefined], 1, undefined],
  ['refused on all networks', [false, false], 0, false],
])('a brand that is %s', (_, answers, shown, isApproved) => {
  const networks = ['mainnet', 'polygon', 'marvolt'] as const;
  const owned = answers.map((_, index) => ({
    certificateId: index,
    network: networks[index]!,
    issuer: { identity: { address: '0xa', imprint: String(index) } },
  })) as unknown as HeldCertificate[];
  const approvals = start();
  vi.spyOn(approvals, 'isApproved').mockImplementation((network) => answers[networks.indexOf(network as 'mainnet')]);

  expect(approvals.brandOf(owned)).toEqual({ identity: owned[shown]!.issuer!.identity, isApproved });
});

it('asks again by itself after an outage, and after some minutes for a page that shows the issuer', async () => {
  chain = { '0xa': 'down' };
  const approvals = start();
  expect(await read(approvals, '0xa')).toEqual([undefined, undefined]);

  chain = { '0xa': true };
  expect(await read(approvals, '0xa', 31_000)).toEqual([undefined, true]);

  chain = { '0xa': false };
  await read(approvals, '0xa', 600_000);
  expect(await read(approvals, '0xa')).toEqual([true, false]);
});

it('asks nothing before the wallet is open', async () => {
  expect(await read(start(NEVER), '0xa')).toEqual([undefined, undefined]);
  expect(questions).toEqual([]);
});

it('asks about each of many issuers once, ten at a time, and forgets only refusals', async () => {
  const strangers = Array.from({ length: 1200 }, (_, index) => `0x${index}`);
  chain = { '0xbrand': true };
  const approvals = start();
  for (const issuer of ['0xbrand', ...strangers, ...strangers]) approvals.isApproved('mainnet', issuer);
  await vi.advanceTimersByTimeAsync(60_000);

  expect(questions).toHaveLength(1201);
  expect(mostAtOnce).toBe(10);
  expect(Object.keys(JSON.parse(localStorage.getItem('issuerApprovals')!) as object)).toHaveLength(1001);
  expect(await read(start(NEVER), '0xbrand')).toEqual([true, true]);
});

it('starts anew when what is stored is damaged', async () => {
  localStorage.setItem('issuerApprovals', '"mainnet/0xa"');
  expect(await read(start(NEVER), '0xa')).toEqual([undefined, undefined]);
});

it.each<[string, Answer | undefined, Answer, number, boolean | undefined]>([
  ['the last answer at once', true, 'silent', 0, true],
  ['the first one', undefined, false, 100, false],
  ['nothing if the chain stays silent', undefined, 'silent', 10_000, undefined],
])('gives whoever waits %s', async (_, former, current, time, expected) => {
  const issuer = '0xA';
  if (former !== undefined) {
    chain = { '0xa': former };
    await read(start(), issuer);
  }
  chain = { '0xa': current };
  start();
  const answer = vi.fn();

  void TestBed.inject(ApprovalReader).answerOn('mainnet', issuer).then(answer);

  await vi.advanceTimersByTimeAsync(time);
  expect(answer).toHaveBeenCalledExactlyOnceWith(expected);
});
