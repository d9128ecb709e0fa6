import type { CertificateLink, ZerlinWallet } from '@zerlin/zerlinjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { GivenLinks, type GivenLinkType } from './given-links';

const minutes = (count: number) => count * 60_000;
const types: GivenLinkType[] = ['proof', 'transfer'];

/** The passphrases that the chain holds. */
let held: Set<string>;
let isOffline: boolean;
let links: GivenLinks;

beforeEach(() => {
  vi.useFakeTimers();
  [held, isOffline, links] = [new Set(), false, new GivenLinks()];
});
afterEach(() => vi.useRealTimers());

const walletOf = (address: string, networkName = 'mainnet') =>
  ({
    address,
    configuration: { networkName },
    passphrases: {
      async isPassphraseCurrent(_id: number, passphrase: string, purpose: string) {
        if (isOffline) throw new Error('offline');
        return held.has(`${purpose} ${passphrase}`);
      },
    },
  }) as unknown as ZerlinWallet;
const wallet = walletOf('0xa');

let count = 0;
const create = (type: GivenLinkType) => async (): Promise<CertificateLink> => {
  const passphrase = `code${++count}`;
  held.add(`${type === 'proof' ? 'proof' : 'request'} ${passphrase}`);
  return { certificateId: 7, passphrase, link: `https://links.example/7,${passphrase}` };
};
const open = async (type: GivenLinkType, by = wallet, certificateId: number | string = 7) =>
  (await links.showOrCreate(type, by, certificateId, create(type))).link;

it.each([
  ['proof', minutes(12 * 60)],
  ['transfer', minutes(15)],
] as const)('a %s is shown again for %i ms, and then replaced', async (type, lifetime) => {
  const first = await open(type);
  vi.setSystemTime(Date.now() + lifetime - 1); // no timer runs while the phone sleeps
  expect(await open(type)).toBe(first);
  vi.setSystemTime(Date.now() + 1);
  expect(await open(type)).not.toBe(first);
});

it('a proof that was sent is shown again, a transfer is taken back', async () => {
  const [proof, transfer] = [await open('proof'), await open('transfer')];
  links.markAsSent(proof);
  links.markAsSent(transfer);
  expect(await open('proof')).toBe(proof);
  expect(await open('transfer')).not.toBe(transfer);
});

it.each(types)('a %s that the chain no longer holds is replaced', async (type) => {
  const first = await open(type);
  held.clear();
  expect(await open(type)).not.toBe(first);
});

it.each(types)('a %s that was opened again while the last one was checked is not replaced at once', async (type) => {
  await open(type);
  held.clear();
  const [first, second] = await Promise.all([open(type), open(type)]);
  expect(second).toBe(first);
});

it.each(types)('a %s is neither shown nor replaced while the chain can’t be asked', async (type) => {
  const first = await open(type);
  isOffline = true;
  await expect(open(type)).rejects.toThrow('offline');
  isOffline = false;
  expect(await open(type)).toBe(first);
});

it('a transaction that outlasts its dialog is waited for, and a failed one is not', async () => {
  let refuse!: (reason: Error) => void;
  const send = vi.fn(() => new Promise<CertificateLink>((_, reject) => (refuse = reject)));
  const openings = [1, 2].map(() => links.showOrCreate('transfer', wallet, 7, send));
  refuse(new Error('refused'));
  await expect(Promise.allSettled(openings)).resolves.toMatchObject([{ status: 'rejected' }, { status: 'rejected' }]);
  expect(send).toHaveBeenCalledOnce();
  expect(await open('transfer')).toContain('code');
});

it('no other wallet, network or certificate gets the link, and none does once it is cleared', async () => {
  const first = await open('proof');
  const others = [
    await open('proof', walletOf('0xb')),
    await open('proof', walletOf('0xa', 'polygon')),
    await open('proof', wallet, 8),
  ];
  expect(new Set([first, ...others]).size).toBe(4);

  const last = await open('transfer');
  links.clear();
  expect(await open('transfer')).not.toBe(last);
});
