import { startSandbox, type Sandbox } from '@zerlin/sandbox';
import { Subject, firstValueFrom } from 'rxjs';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { openSigner, propose, type Client } from '../../../../../test/sign-clients';
import { keepSessions } from './approved-sessions';
import { connectAnew } from './new-connections';

/** In ms. Far more than it takes. */
const patience = 20_000;

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await startSandbox();
});
afterAll(() => sandbox.stop());
beforeEach(async () => {
  await sandbox.calm();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true }); // those of the library's timeouts
});
afterEach(() => {
  vi.useRealTimers();
});

async function openWallet(): Promise<Client> {
  const wallet = await openSigner(sandbox);
  keepSessions(wallet);
  return wallet;
}

/** Winds the clock until the work is done. */
async function hurry<Result>(work: Promise<Result>): Promise<Result> {
  let isOver = false;
  const end = () => void (isOver = true);
  work.then(end, end);
  while (!isOver) await vi.advanceTimersByTimeAsync(1000);
  return work;
}

it('hears an app that the approval reaches after more than a minute', async () => {
  const { relay } = sandbox.services;
  const { approve, ask } = await propose(sandbox, await openWallet());
  const $arrival = new Subject<void>();
  relay.fail('wc_approveSession', { late: firstValueFrom($arrival) });

  const approval = approve();
  await vi.waitUntil(() => relay.asked('wc_approveSession').length, patience);
  await vi.advanceTimersByTimeAsync(61_000);
  $arrival.next();

  await approval;
  expect(await ask()).toBe('signed');
});

it('hears the other apps after an approval without a connection', async () => {
  const { relay } = sandbox.services;
  const wallet = await openWallet();
  const other = await propose(sandbox, wallet);
  await other.approve();
  const { approve, ask } = await propose(sandbox, wallet);
  relay.fail('/', 503);
  await wallet.core.relayer.transportClose();

  await expect(hurry(approve())).rejects.toThrow('connection');
  relay.heal();
  await vi.waitFor(approve, patience);

  expect(await Promise.all([ask(), other.ask()])).toEqual(['signed', 'signed']);
});

it('hears the other apps after an approval while the relay is slow to take the wallet back', async () => {
  const { relay } = sandbox.services;
  const wallet = await openWallet();
  const $return = new Subject<void>();
  connectAnew(wallet.core, $return);
  const other = await propose(sandbox, wallet);
  await other.approve();
  const { approve, ask } = await propose(sandbox, wallet);
  relay.forget();
  relay.fail('irn_batchSubscribe', 'silent', 1);
  $return.next();
  await vi.waitUntil(() => relay.asked('irn_batchSubscribe').length, patience);

  const approval = approve();
  await expect(vi.waitUntil(() => relay.asked('wc_approveSession').length)).rejects.toThrow(); // it waits
  $return.next();
  await hurry(approval);

  expect(await Promise.all([ask(), other.ask()])).toEqual(['signed', 'signed']);
});

it('ends a session whose approval the relay never confirms, and tells the app', async () => {
  const wallet = await openWallet();
  const { app, approve, session } = await propose(sandbox, wallet);
  const end = new Promise((resolve) => app.once('session_delete', resolve));
  sandbox.services.relay.fail('wc_approveSession', 'cut off'); // after it has passed the approval on

  const approval = approve();
  await session;
  await hurry(approval);

  await end;
  await vi.waitUntil(() => !wallet.session.length, patience);
});
