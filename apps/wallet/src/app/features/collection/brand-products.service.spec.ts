import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, NEVER, type Subscription } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { FakeServer } from '../../../../test/fake-server';
import { address } from '../../../../test/wallets';
import { provideZerlin } from '../../../../test/zerlin';
import { ZerlinEventWatcherService } from '../certificates/news/zerlin-event-watcher.service';
import { ZerlinBlockchainSyncService } from '../certificates/owned/zerlin-blockchain-sync.service';
import { BrandProductsService } from './brand-products.service';
import { MyCertificatesService } from './my-certificates.service';

const readTime = 100;
const range = (length: number): number[] => Array.from({ length }, (_, index) => index + 1);

describe('BrandProductsService', () => {
  /** The parts read so far, as "content 3" or "events 3". */
  let reads: string[];
  let hanging: string[];
  let mostAtOnce: number;
  let isAuthentic: boolean;
  let held: BehaviorSubject<object>;
  let server: FakeServer;
  let list: BrandProductsService;
  let visit: Subscription;

  beforeEach(() => {
    vi.useFakeTimers();
    vi.spyOn(console, 'warn').mockReturnValue();
    [reads, hanging, mostAtOnce, isAuthentic] = [[], [], 0, true];
    held = new BehaviorSubject({});
    server = new FakeServer();
    let running = 0;
    // The higher its id, the later a certificate was claimed.
    async function getCertificate(id: number, _passphrase: undefined, query: object): Promise<object> {
      const read = `${Object.keys(query).join()} ${id}`;
      reads.push(read);
      mostAtOnce = Math.max(mostAtOnce, ++running);
      await new Promise((resolve) => hanging.includes(read) || setTimeout(resolve, readTime));
      running--;
      const transfer = [{ returnValues: { _to: address }, timestamp: id }];
      return 'content' in query ? { content: { data: {}, isAuthentic } } : { events: { transfer } };
    }
    list = TestBed.configureTestingModule({
      providers: [
        BrandProductsService,
        server.provider,
        provideZerlin({ getWalletInstance: async () => ({ methods: { getCertificate } }) }),
        { provide: MyCertificatesService, useValue: { getAllMyCertificatesIssuedBy: () => held } },
        { provide: ZerlinBlockchainSyncService, useValue: { holdBackDuring: (read: unknown) => read } },
        { provide: ZerlinEventWatcherService, useValue: { $transferToReceived: NEVER } },
      ],
    }).inject(BrandProductsService);
  });
  afterEach(() => vi.useRealTimers());

  function hold(ids: number[], ...pending: object[]): void {
    const certificates = [...ids.map((certificateId) => ({ certificateId, network: 'polygon' })), ...pending];
    held.next({ status: 'current', value: { certificates, totalIssuers: 1 } });
  }
  const enter = () => (visit = list.follow('0xBrand').subscribe());
  const shown = () => list.products()?.map(({ certificate }) => certificate.certificateId);
  const wait = (time: number) => vi.advanceTimersByTimeAsync(time);

  it('shows a short list only once it is sorted, the newest claim first and pending ones last', async () => {
    hold([1, 3, 2], { certificateId: 9, network: 'polygon', addedToPendingAt: 'today' });
    enter();
    expect(shown()).toBeUndefined();

    await wait(readTime + 10);
    expect(shown()).toEqual([3, 2, 1, 9]);
    expect(list.products()!.some(({ isLoading }) => isLoading)).toBe(false);
    expect(reads.filter((read) => read.endsWith(' 9'))).toEqual([]);
  });

  it('reads the first tiles of a long list before any date, ten at a time, and sorts it when all are known', async () => {
    hold(range(100));
    enter();
    await wait(readTime - 1);
    expect(shown()).toEqual(range(10));
    expect(reads).toEqual(range(10).map((id) => `content ${id}`));

    await wait(9 * readTime);
    expect(shown()).toEqual(range(10));
    await vi.runAllTimersAsync();
    expect(shown()).toEqual(range(100).reverse().slice(0, 10));
    expect(reads).toHaveLength(100 + 2 * 10);
    expect(mostAtOnce).toBe(10);
  });

  it('asks for all claim dates at once, and one by one only for those that the indexing API doesn’t know', async () => {
    const claim = (id: number) => ({ network: 'polygon', returnValues: { _tokenId: String(id) }, timestamp: id });
    server.reply = (url) => (url.includes(`/Transfer?returnValues._to=${address}`) ? range(99).map(claim) : []);
    hold(range(100));
    enter();
    await vi.runAllTimersAsync();

    expect(shown()).toEqual(range(100).reverse().slice(0, 10));
    expect(reads.filter((read) => read.startsWith('events'))).toEqual(['events 100']);
    expect(server.urls).toHaveLength(1);
  });

  it('leaves a touched list in its order until the next entry, and puts a new claim on top', async () => {
    hold(range(20));
    enter();
    list.keepOrder();
    list.showMore();
    list.showMore();
    await vi.runAllTimersAsync();
    hold(range(21));
    await vi.runAllTimersAsync();
    expect(shown()).toEqual([21, ...range(20)]);
    expect(list.hasMore()).toBe(false);

    visit.unsubscribe();
    reads.length = 0;
    enter();
    expect(shown()).toEqual(range(21).reverse());
    await vi.runAllTimersAsync();
    expect(reads).toEqual([]);
  });

  it('reads the end of the list first after a fast scroll', async () => {
    hold(range(120));
    enter();
    while (list.hasMore()) list.showMore();
    await wait(4.5 * readTime);

    expect(
      list
        .products()!
        .slice(-20)
        .some(({ isLoading }) => isLoading),
    ).toBe(false);
    expect(list.products()![50]!.isLoading).toBe(true);
  });

  it('starts no read after the page is left, and goes on at the next entry', async () => {
    hold(range(100));
    enter();
    await wait(3.5 * readTime);
    visit.unsubscribe();
    await vi.runAllTimersAsync();
    expect(reads).toHaveLength(10 + 30);

    enter();
    await vi.runAllTimersAsync();
    expect(reads.filter((read) => read.startsWith('events'))).toHaveLength(100);
  });

  it('is not held up by a content or a date that never comes, and tries them again at the next entry', async () => {
    hanging = ['content 1', 'events 2'];
    hold([1, 2]);
    enter();
    await wait(2000);
    expect(list.products()!.map(({ isLoading }) => isLoading)).toEqual([true, false]);
    await vi.runAllTimersAsync();
    expect(list.products()![0]).toMatchObject({ isLoading: false, certificate: { content: undefined } });

    hanging = [];
    visit.unsubscribe();
    enter();
    await vi.runAllTimersAsync();
    expect(shown()).toEqual([2, 1]);
    expect(list.products()![1]!.certificate.content).toBeDefined();
  });

  it('reads a content a few times again that is not what the chain says, as the brand’s server can be behind', async () => {
    const read = async (again: () => unknown) => {
      reads = [];
      again();
      await vi.runAllTimersAsync();
      return reads.length;
    };
    isAuthentic = false;
    hold([1]);
    enter();
    await vi.runAllTimersAsync();
    for (const count of [1, 1, 1, 1, 1, 0]) expect(await read(() => list.readMissing())).toBe(count);

    visit.unsubscribe();
    isAuthentic = true;
    expect(list.lacksContent()).toBe(true);
    expect(await read(enter)).toBe(1);
    expect(list.lacksContent()).toBe(false);
  });
});
