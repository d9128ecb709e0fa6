import type { ConsolidatedCertificateRequest, ZerlinWallet } from '@zerlin/zerlinjs';
import { firstValueFrom } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { ZerlinEventService, type CachedEvents } from './zerlin-event.service';

let service: ZerlinEventService;
let pending: boolean;
/** The part that the SDK fails to read. */
let failing: 'events' | 'zerlinEvents' | undefined;

function walletOn(networkName: string) {
  const getCertificate = vi.fn(async (_id: unknown, _passphrase: unknown, query: ConsolidatedCertificateRequest) => {
    if (failing && query[failing]) return {};
    const transfer = query.events ? [networkName] : [];
    return { events: { transfer, zerlinEvents: query.zerlinEvents ? [{ zerlinEventId: '9', pending }] : [] } };
  });
  const wallet = { configuration: { networkName }, methods: { getCertificate } };
  return wallet as typeof wallet & ZerlinWallet;
}
const wallet = walletOn('mainnet');

async function watch(id: number): Promise<CachedEvents[]> {
  const seen: CachedEvents[] = [];
  const events = service.fetchAndCacheEvents(wallet, id);
  events.subscribe((value) => seen.push(value));
  await firstValueFrom(events);
  return seen;
}

beforeEach(() => {
  vi.spyOn(console, 'warn').mockReturnValue();
  wallet.methods.getCertificate.mockClear();
  [service, pending, failing] = [new ZerlinEventService(), true, undefined];
});

it('shares one read for an id as number and text, but not with the same id on another network', async () => {
  const [first, second, elsewhere] = await Promise.all([
    firstValueFrom(service.fetchAndCacheEvents(wallet, 1)),
    firstValueFrom(service.fetchAndCacheEvents(wallet, '1')),
    firstValueFrom(service.fetchAndCacheEvents(walletOn('polygon'), 1)),
  ]);

  expect(first).toEqual({ transfer: ['mainnet'], zerlinEvents: [{ zerlinEventId: '9', pending: true }] });
  expect(second).toBe(first);
  expect(elsewhere?.transfer).toEqual(['polygon']);
});

it('neither has nor refreshes events that were never fetched', async () => {
  await service.refreshEvents(wallet, 1);

  expect(service.getCachedEvents(wallet, 1)).toBeUndefined();
  expect(wallet.methods.getCertificate).not.toHaveBeenCalled();
});

it.each(['events', 'zerlinEvents'] as const)(
  'says that %s could not be read, and reads again when asked',
  async (part) => {
    failing = part;
    expect(await watch(1)).toEqual([undefined]);

    failing = undefined;
    expect(await watch(1)).toMatchObject([{ transfer: ['mainnet'] }]);
  },
);

it('emits a refresh only if it differs, and keeps the events when it fails', async () => {
  const seen = await watch(1);

  await service.refreshEvents(wallet, 1);
  pending = false;
  await service.refreshEvents(wallet, 1);
  failing = 'events';
  await expect(service.refreshEvents(wallet, 1)).rejects.toThrow('could not be read');

  expect(seen.map((events) => events?.zerlinEvents[0]?.pending)).toEqual([true, false]);
});

it.each([
  ['accept', [{ zerlinEventId: '9', pending: false }]],
  ['refuse', []],
] as const)(
  'keeps an answer (%s) without emitting, also if a node that is behind lists the event as pending',
  async (answer, expected) => {
    const seen = await watch(1);
    const cached = async () => (await firstValueFrom(service.getCachedEvents(wallet, 1)!))?.zerlinEvents;

    service.markAsNonPendingInCache(wallet, 1, 9, answer);
    expect(seen).toHaveLength(1);
    expect(await cached()).toEqual(expected);

    await service.refreshEvents(wallet, 1);
    expect(await cached()).toEqual(expected);
  },
);

it('lists an accepted event once, though only one of two nodes knows the answer', async () => {
  await watch(1);
  service.markAsNonPendingInCache(wallet, 1, 9, 'accept');
  const zerlinEvents = [false, true].map((isPending) => ({ zerlinEventId: '9', pending: isPending }));
  wallet.methods.getCertificate.mockResolvedValueOnce({ events: { transfer: [], zerlinEvents } });

  await service.refreshEvents(wallet, 1);
  expect((await firstValueFrom(service.getCachedEvents(wallet, 1)!))?.zerlinEvents).toHaveLength(1);
});

it('evicts the oldest histories, except one that is being shown', async () => {
  await watch(0);
  for (let id = 1; id <= 30; id++) await firstValueFrom(service.fetchAndCacheEvents(wallet, id));

  expect([0, 1, 11, 12, 30].filter((id) => service.getCachedEvents(wallet, id))).toEqual([0, 12, 30]);
});
