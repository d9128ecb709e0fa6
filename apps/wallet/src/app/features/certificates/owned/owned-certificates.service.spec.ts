import { TestBed } from '@angular/core/testing';
import { serverClock } from '@zerlin/zerlinjs/clock';
import { Subject } from 'rxjs';
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { FakeServer } from '../../../../../test/fake-server';
import { NativeStore } from '../../../../../test/native-store';
import { partiesDouble } from '../../../../../test/parties';
import { address as wallet, otherAddress } from '../../../../../test/wallets';
import { provideZerlin } from '../../../../../test/zerlin';
import { NativeStorage } from '../../../core/native/native-storage';
import { certificateSummaryFromTokenSummary } from '../indexing/indexing-records';
import { LastCollection } from './last-collection';
import { OwnedCertificatesService } from './owned-certificates.service';

const smartAsset = `0x${'a'.repeat(40)}`;
const transfer = '0xddf252ad1be2c89b69c2b068fc378daa952ba7f163c4a11628f55a4df523b3ef';
const topicOf = (value: string | number): string => `0x${BigInt(value).toString(16).padStart(64, '0')}`;

describe('A list of what the wallet owns', () => {
  const ownerOf = vi.fn(async (_id: string): Promise<string> => wallet);
  const issuerOf = vi.fn(async () => otherAddress);
  const store = new NativeStore();
  let mined: Subject<unknown>;
  /** The ids that the indexing API lists. */
  let listed: number[];
  /** How far the node has got. */
  let block: number;

  // Loaded with the real clock.
  beforeAll(() =>
    Promise.all([import('./transfers-in-receipt'), import('./owns-any'), import('@zerlin/zerlinjs/issuer')]),
  );

  beforeEach(async () => {
    vi.useFakeTimers();
    await store.clear();
    block = 100;
    restart();
  });
  afterEach(() => vi.useRealTimers());

  function restart(): void {
    mined = new Subject();
    ownerOf.mockClear().mockResolvedValue(wallet);
    const server = new FakeServer();
    server.reply = () => listed.map((tokenId) => ({ tokenId, issuer: otherAddress, network: 'polygon' }));
    TestBed.resetTestingModule().configureTestingModule({
      providers: [
        server.provider,
        { provide: NativeStorage, useValue: store },
        provideZerlin({ $mined: mined, getWalletInstance: async () => walletOf(wallet) }),
      ],
    });
    TestBed.inject(OwnedCertificatesService);
  }

  function walletOf(address: string) {
    const { contracts, web3 } = partiesDouble((id) => ownerOf(id!), issuerOf);
    const options = { address: smartAsset.toUpperCase().replace('X', 'x') };
    return {
      address,
      configuration: { networkName: 'polygon' },
      contracts: { smartAssetContract: { ...contracts.smartAssetContract, options } },
      web3: { ...web3, getBlockNumber: async () => block },
    };
  }

  /** The chain confirms a transfer that `sender` has sent. */
  async function confirm(id: number, from: string, to: string, sender = wallet): Promise<void> {
    const log = { address: smartAsset, topics: [transfer, from, to, id].map(topicOf) };
    const others = [
      { ...log, address: otherAddress },
      { ...log, topics: [topicOf(1), ...log.topics.slice(1)] },
    ];
    mined.next({ wallet: walletOf(sender), receipt: { blockNumber: block, logs: [...others, log] } });
    await vi.advanceTimersByTimeAsync(0);
  }
  const claim = (id: number) => confirm(id, otherAddress, wallet);
  const giveAway = (id: number) => confirm(id, wallet, otherAddress);

  async function idsOf(owner = wallet, chainType: 'mainnet' | 'testnet' = 'mainnet'): Promise<number[]> {
    const tokens = TestBed.inject(OwnedCertificatesService).getTokens(chainType, owner);
    await vi.advanceTimersByTimeAsync(20_000);
    return (await tokens).map(({ tokenId }) => Number(tokenId));
  }

  it('has what was claimed and lacks what was given away, before the indexing API knows and after a restart', async () => {
    listed = [1, 2];
    await claim(3);
    await giveAway(1);
    ownerOf.mockImplementation(async (id) => (id === '1' ? otherAddress : wallet));
    expect(await idsOf()).toEqual([2, 3]);

    restart();
    ownerOf.mockRejectedValue(new Error('The node is down'));
    expect(await idsOf()).toEqual([2, 3]);
    ownerOf.mockReturnValue(new Promise(() => undefined));
    expect(await idsOf()).toEqual([2, 3]);
  });

  describe('from several machines, one of which is behind,', () => {
    beforeEach(() => serverClock.learn(new Date().toUTCString()));

    it.each([
      ['has what was claimed', claim, [2, 1], [1], wallet],
      ['lacks what was given away', giveAway, [1], [2, 1], otherAddress],
    ])('%s, for an hour', async (_, act, known, behind, owner) => {
      await act(2);
      ownerOf.mockResolvedValue(owner);
      listed = known;
      expect(await idsOf()).toEqual(known);
      vi.setSystemTime(Date.now() + 172_800_000); // somebody sets the device's clock
      expect(await idsOf()).toEqual(known);
      expect(ownerOf).not.toHaveBeenCalled();
      listed = behind;
      expect((await idsOf()).toSorted()).toEqual(known.toSorted());

      vi.setSystemTime(Date.now() - 172_800_000);
      await vi.advanceTimersByTimeAsync(3_600_000);
      expect(await idsOf()).toEqual(behind);
    });

    it.each([
      ['lacks what was claimed and passed on since', claim, [1], [1, 2], otherAddress],
      ['has what was given away and came back', giveAway, [1, 2], [1], wallet],
    ])('%s', async (_, act, known, behind, owner) => {
      await act(2);
      listed = known;
      ownerOf.mockResolvedValue(owner);
      expect(await idsOf()).toEqual(known);

      ownerOf.mockClear();
      expect(await idsOf()).toEqual(known);
      expect(ownerOf).not.toHaveBeenCalled();
      listed = behind;
      expect(await idsOf()).toEqual(known);
    });
  });

  it('has what was claimed right before the network went away', async () => {
    issuerOf.mockRejectedValueOnce(new Error('offline')).mockRejectedValueOnce(new Error('offline'));
    await claim(2);
    listed = [1];
    await vi.advanceTimersByTimeAsync(10_000);
    expect(await idsOf()).toEqual([1, 2]);
  });

  it('is grouped by issuer, in its order', async () => {
    listed = [2, 1];
    await claim(3);
    const groups = TestBed.inject(OwnedCertificatesService).getCertificatesGroupedByIssuer('mainnet', wallet);
    await vi.advanceTimersByTimeAsync(20_000);
    const ids = Object.entries(await groups).map(([issuer, group]) => [
      issuer,
      group.map((each) => each.certificateId),
    ]);
    expect(ids).toEqual([[otherAddress, [2, 1, '3']]]);
  });

  it('does not take a node that is behind for a change, however long', async () => {
    await claim(2);
    listed = [1];
    ownerOf.mockResolvedValue(otherAddress);
    block--;
    expect(await idsOf()).toEqual([1, 2]);

    block++;
    expect(await idsOf()).toEqual([1]);
  });

  it('leaves out what another wallet of this phone has claimed, and has it again with that wallet', async () => {
    listed = [];
    await confirm(2, wallet, otherAddress, otherAddress);
    ownerOf.mockResolvedValue(otherAddress);

    expect(await idsOf()).toEqual([]);
    expect(await idsOf(otherAddress, 'testnet')).toEqual([]);
    expect(await idsOf(otherAddress)).toEqual([2]);
  });

  describe('that comes empty from the indexing API', () => {
    const token = (id: number) => ({ tokenId: id, issuer: otherAddress, network: 'polygon' as const });
    const keep = (...ids: number[]) => {
      const certificates = ids.map((id) => certificateSummaryFromTokenSummary(token(id), undefined));
      return TestBed.inject(LastCollection).keep('mainnet', wallet, ids.length ? { [otherAddress]: certificates } : {});
    };
    beforeEach(() => (listed = []));

    it.each([
      ['the wallet still owns one of the last ones', async (id: string) => (Number(id) === 2 ? wallet : otherAddress)],
      ['the chain can’t say', () => Promise.reject(new Error('The node is down'))],
    ])(
      'is refused if %s, also after another claim, and after the lists have shown test products',
      async (_, answer) => {
        await keep(1, 2);
        await claim(3);
        await TestBed.inject(LastCollection).keep('testnet', wallet, {});
        ownerOf.mockImplementation(answer);
        const refused = expect(TestBed.inject(OwnedCertificatesService).getTokens('mainnet', wallet)).rejects.toThrow();
        await vi.advanceTimersByTimeAsync(20_000);
        await refused;
      },
    );

    it.each([
      ['all are gone', [1, 2], () => ownerOf.mockResolvedValue(otherAddress), []],
      [
        'the last is gone, as a node that was behind knows some seconds later',
        [1],
        () => ownerOf.mockResolvedValue(otherAddress).mockResolvedValueOnce(wallet),
        [],
      ],
      ['the last ones were only reserved ids', [1], () => issuerOf.mockResolvedValueOnce(''), []],
      ['this phone has given the last away', [1], () => giveAway(1), []],
      ['this phone has just claimed its first', [], () => claim(3), [3]],
    ])('is believed if %s', async (_, kept, change, expected) => {
      await keep(...kept);
      await change();
      expect(await idsOf()).toEqual(expected);
    });

    it('is refused once the phone has long seen its only product in the API’s list', async () => {
      await claim(3);
      listed = [3];
      expect(await idsOf()).toEqual([3]);
      await keep(3);
      listed = [];
      expect(await idsOf()).toEqual([3]);

      restart();
      serverClock.learn(new Date(Date.now() + 86_400_000).toUTCString());
      const refused = expect(TestBed.inject(OwnedCertificatesService).getTokens('mainnet', wallet)).rejects.toThrow();
      await vi.advanceTimersByTimeAsync(20_000);
      await refused;
    });

    it('is believed at once if the phone knew of nothing', async () => {
      expect(await idsOf()).toEqual([]);
      await keep();
      expect(await idsOf()).toEqual([]);
      expect(ownerOf).not.toHaveBeenCalled();
    });
  });
});
