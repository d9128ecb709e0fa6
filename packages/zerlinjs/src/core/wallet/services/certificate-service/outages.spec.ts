import { setTimeout as realPause } from 'node:timers/promises';
import type { Fault } from '@zerlin/sandbox/server';
import { describe, expect, it, vi } from 'vitest';
import { startWorld } from '../../../../../test/world.ts';
import type { CertificateSummary } from '../../../../models/certificate.ts';
import { Zerlin } from '../../../zerlin/zerlin.ts';

const { sandbox, brand, chain, issuer, schemas, indexing } = await startWorld();
const builder = await new Zerlin().init('testnet', { httpFetch: sandbox.httpFetch, blockchainProxy: { enable: true } });
const query = { content: true, issuer: true, owner: true, isRequestable: true, events: true, zerlinEvents: true };

/** What a screen can say of each check: undefined stands for "not known". */
const answersOf = ({ content, issuer: { identity } = {} as never }: CertificateSummary) => [
  content && (content.isAuthentic || (content.isUnchecked ? undefined : false)),
  identity && (identity.isAuthentic || (identity.isUnchecked ? undefined : false)),
  identity && (identity.isApproved || (identity.isApprovalUnchecked ? undefined : false)),
];
const isGenuine = [true, true, true];

/** Lets `step` milliseconds pass in each moment, so that a read ends although a server never answers. */
async function hurry<Value>(read: Promise<Value>, step = 1000): Promise<Value> {
  let isDone = false;
  void read.finally(() => (isDone = true));
  while (!isDone) {
    await realPause(20);
    vi.advanceTimersByTime(step);
  }
  return read;
}

const services = { issuer, schemas, indexing, node: chain.front };
const faults: [string, Fault][] = [
  ['fails', 500],
  ['talks nonsense', 'no JSON'],
  ['breaks off', 'cut off'],
  ['never answers', 'silent'],
];

describe.each(Object.keys(services) as (keyof typeof services)[])('While the server “%s”', (name) => {
  it.each(faults)('%s, a genuine product is never called a forgery', async (_, fault) => {
    const certificate = await brand.mint({ published: true });
    await brand.update(certificate, { ...brand.products.watch, name: 'Serviced' });
    const [newcomer, visitor] = [builder.fromRandomMnemonic(), builder.fromRandomMnemonic()];
    const readBy = ({ methods }: typeof visitor) =>
      methods.getCertificate(certificate.id, certificate.passphrase, query);
    expect(answersOf(await readBy(visitor))).toEqual(isGenuine);

    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
    try {
      services[name].fail('*', fault);
      const [first, again] = await hurry(Promise.all([readBy(newcomer), readBy(visitor)]));
      expect(answersOf(first)).not.toContain(false);
      expect(first.isRequestable).not.toBe(false);
      if (name !== 'node') expect(first.issuer?.identity.address).toBe(brand.account.address);
      // What lies on the phone still holds.
      expect(answersOf(again)).toEqual(isGenuine);

      services[name].heal();
      vi.advanceTimersByTime(20_000);
      // More slowly: on a busy machine, servers that answer would else seem silent.
      expect(answersOf(await hurry(readBy(newcomer), 100))).toEqual(isGenuine);
    } finally {
      vi.useRealTimers();
    }
  });
});

it('While the indexing service does not know an event yet, the history has it all the same', async () => {
  const certificate = await brand.mint();
  const { id, passphrase } = certificate;
  const { methods } = builder.fromRandomMnemonic();
  await indexing.stopAt(chain);
  const zerlinEventId = String(await brand.event(certificate));

  const { events } = await methods.getCertificate(id, passphrase, query);
  indexing.catchUp();

  expect(events).toMatchObject({ transfer: [{ event: 'Transfer' }], zerlinEvents: [{ zerlinEventId, pending: true }] });
  expect((await methods.getCertificate(id, passphrase, query)).events).toEqual(events);
});

it('While the indexing service lists nothing, no product is called a forgery, and no history empty', async () => {
  const { id, passphrase } = await brand.mint();
  indexing.fail('*', () => []);

  const certificate = await builder.fromRandomMnemonic().methods.getCertificate(id, passphrase, query);

  expect(answersOf(certificate)).toEqual(isGenuine);
  expect(certificate.events).toBeUndefined();
});
