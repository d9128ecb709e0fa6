import { TestBed } from '@angular/core/testing';
import type { Network } from '@zerlin/deployment';
import type { CertificateSummary, IssuerSummary } from '@zerlin/zerlinjs';
import { BehaviorSubject, ReplaySubject, type Subject } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { FakeServer, failure } from '../../../../../test/fake-server';
import { NativeStore } from '../../../../../test/native-store';
import { partiesDouble } from '../../../../../test/parties';
import { address, otherAddress } from '../../../../../test/wallets';
import { provideZerlin } from '../../../../../test/zerlin';
import type { ChainType } from '../../../../config/chain-types';
import { NativeStorage } from '../../../core/native/native-storage';
import { PendingNftService } from './pending-nft.service';

let server: FakeServer;
let pending: PendingNftService;
let $address: Subject<string>;
let store: NativeStore;
const ownerOf = vi.fn<() => Promise<string>>();
const issuerOf = vi.fn(async () => otherAddress);

/** Starts the app again, whose wallet has not opened yet unless its address is given. */
function start($wallet: Subject<string> = new ReplaySubject(1)): void {
  [server, $address] = [new FakeServer(), $wallet];
  const wallet = { address, ...partiesDouble(ownerOf, issuerOf) };
  const zerlin = provideZerlin({ $address, getWalletInstance: async () => wallet });
  const nativeStorage = { provide: NativeStorage, useValue: store };
  TestBed.resetTestingModule().configureTestingModule({ providers: [server.provider, zerlin, nativeStorage] });
  pending = TestBed.inject(PendingNftService);
}

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  store = new NativeStore();
  start(new BehaviorSubject(address));
});
afterEach(() => vi.useRealTimers());

describe('Pending certificates', () => {
  const brand = '0x1111111111111111111111111111111111111111';
  const nft = (certificateId: string, network: Network = 'polygon', issuer = otherAddress) => ({
    certificateId,
    network,
    issuer: { identity: { address: issuer } } as IssuerSummary,
  });
  const ids = (chainType: ChainType = 'mainnet') => pending.getPendingNfts(chainType).map((it) => it.certificateId);

  it('are stored with a numeric id, and grouped by checksummed issuer', () => {
    pending.addPendingNft('mainnet', nft('12', 'norelle', otherAddress.toLowerCase()));
    pending.addPendingNft('mainnet', nft('13'));

    const stored = { certificateId: 12, chainType: 'mainnet', addedToPendingAt: new Date().toISOString() };
    expect(JSON.parse(localStorage.getItem('pendingNfts')!)).toMatchObject([stored, { certificateId: 13 }]);
    expect(pending.getPendingNft('mainnet', 12)).toMatchObject(stored);
    expect(pending.isPendingNft('12', 'mainnet')).toBe(true);
    expect(pending.isPendingNft('12', 'testnet')).toBe(false);
    expect(Object.keys(pending.getPendingNftsGroupedByBrand('mainnet'))).toEqual([otherAddress]);
  });

  it('leave once they are owned, on their own chain type only', () => {
    pending.addPendingNft('testnet', nft('1', 'mumbai'));
    for (const id of ['1', '2']) pending.addPendingNft('mainnet', nft(id));

    pending.getPendingNftsGroupedByBrand('mainnet', [{ certificateId: '1' }]);

    expect([ids('mainnet'), ids('testnet')]).toEqual([[2], [1]]);
  });

  it('outlive an owned certificate that has the same id on another network', () => {
    pending.addPendingNft('mainnet', nft('12', 'norelle'));
    pending.addPendingNft('mainnet', nft('12', 'polygon'));

    const left = pending.getPendingNfts('mainnet', [{ certificateId: '12', network: 'polygon' }]);

    expect(left).toMatchObject([{ certificateId: 12, network: 'norelle' }]);
  });

  it('that the wallet has checked take the place of what a shared link said, and not the reverse', () => {
    const saying = (name: string, isAuthentic: boolean) => ({
      ...nft('12'),
      content: { data: { name }, isAuthentic, isRawAuthentic: isAuthentic },
    });
    pending.addPendingNft('mainnet', saying('Forged', false));
    pending.addPendingNft('mainnet', saying('Corso', true));
    pending.addPendingNft('mainnet', saying('Forged', false));

    expect(pending.getPendingNfts('mainnet')).toMatchObject([{ content: { data: { name: 'Corso' } } }]);
  });

  it('of one brand come before the owned ones in a merged list, without their network and time', () => {
    for (const each of [nft('1'), nft('2'), nft('3', 'polygon', address)]) pending.addPendingNft('mainnet', each);

    const merged = pending.mergeCertificatesWithPendingOfBrand('mainnet', [nft('2')], otherAddress.toLowerCase());

    expect(merged).toEqual([{ certificateId: 1, chainType: 'mainnet', issuer: nft('1').issuer }, nft('2')]);
  });

  it('expire seven days after they were first added', () => {
    pending.addPendingNft('mainnet', nft('1'));
    vi.advanceTimersByTime(7 * 24 * 3_600_000);
    pending.addPendingNft('mainnet', nft('1'));
    expect(pending.getPendingNftsGroupedByBrand('mainnet')[otherAddress]).toHaveLength(1);

    vi.advanceTimersByTime(1);
    expect(pending.getPendingNftsGroupedByBrand('mainnet')).toEqual({});
  });

  it('that have expired are still promised, until the chain names another owner', async () => {
    const promised = () => pending.getPromisedNfts('mainnet').map(({ certificateId }) => certificateId);
    ownerOf.mockResolvedValue(brand);
    for (const id of ['1', '2', '3']) pending.addPendingNft('mainnet', nft(id));
    await pending.checkOwners('mainnet');
    vi.advanceTimersByTime(8 * 24 * 3_600_000);
    pending.removeExpiredPendingNfts('mainnet');
    pending.addPendingNft('mainnet', nft('1')); // claimed again
    expect([ids(), promised()]).toEqual([[1], [2, 3, 1]]);

    pending.refreshPendingNfts('mainnet', [{ certificateId: 2 }]);
    await pending.checkOwners('mainnet', pending.getPromisedNfts('mainnet'));
    expect(promised()).toEqual([3, 1]);
    ownerOf.mockResolvedValue(otherAddress);
    await pending.checkOwners('mainnet', pending.getPromisedNfts('mainnet'));
    expect(promised()).toEqual([]);
  });

  it.each([
    ['still the brand', [brand, brand], true],
    ['this wallet', [brand, address], true],
    ['somebody else', [brand, otherAddress], false],
    ['somebody else, after an outage', [brand, 'outage', otherAddress], false],
    ['not known, for an outage', [brand, 'outage'], true],
    ['somebody who may have been the owner all along', ['outage', otherAddress], true],
  ])('whose owner on the chain is %s', async (_who, owners, isKept) => {
    vi.spyOn(console, 'warn').mockReturnValue();
    const taken = vi.fn();
    pending.$taken.subscribe(taken);
    pending.addPendingNft('mainnet', nft('12'));
    for (const owner of owners) {
      ownerOf.mockImplementation(async () => (owner === 'outage' ? Promise.reject(new Error('down')) : owner));
      await pending.checkOwners('mainnet');
    }

    expect(ids()).toEqual(isKept ? [12] : []);
    expect(taken).toHaveBeenCalledTimes(isKept ? 0 : 1);
  });

  it('are refuted as long as the chain has no more than an id reserved for this wallet', async () => {
    const changed = vi.fn();
    pending.$taken.subscribe(changed);
    pending.addPendingNft('mainnet', {
      ...nft('12'),
      content: { data: {}, isAuthentic: false, isUnchecked: true } as never,
    });
    ownerOf.mockResolvedValue(address);
    const isRefutedNow = async () => {
      for (let times = 0; times < 2; times++) await pending.checkOwners('mainnet');
      return !!pending.getPendingNft('mainnet', 12)!.isRefuted;
    };

    issuerOf.mockResolvedValue('');
    expect(await isRefutedNow()).toBe(true);
    ownerOf.mockResolvedValueOnce(''); // by a node that does not know the id yet
    expect(await isRefutedNow()).toBe(true);
    issuerOf.mockResolvedValue(otherAddress);
    expect(await isRefutedNow()).toBe(false);
    expect(changed).toHaveBeenCalledTimes(2);
  });

  it('leave as soon as the wallet is replaced', () => {
    pending.addPendingNft('mainnet', nft('1'));
    $address.next(address);
    expect(ids()).toEqual([1]);

    $address.next(otherAddress);
    expect(ids()).toEqual([]);
    expect(localStorage.getItem('pendingNftsWallet')).toBe(otherAddress);
  });

  describe('on an iPhone that has cleared the web storage', () => {
    /** The next start finds nothing there. */
    async function clear(): Promise<void> {
      await vi.advanceTimersByTimeAsync(0);
      localStorage.clear();
      start();
    }

    it('are put back for their wallet, as they were last', async () => {
      for (const id of ['1', '2', '3']) pending.addPendingNft('mainnet', nft(id));
      pending.removePendingNft('mainnet', 2);
      await clear();

      expect(await pending.restore(address)).toBe(true);
      expect(ids()).toEqual([1, 3]);
      // This mark tells that the keystore must have a phrase, so the wallet has to open first.
      expect(localStorage.getItem('pendingNftsWallet')).toBeNull();
      $address.next(address);
      expect([ids(), localStorage.getItem('pendingNftsWallet')]).toEqual([[1, 3], address]);
    });

    it('are put back except one that would have filled the store', async () => {
      pending.addPendingNft('mainnet', nft('1'));
      pending.addPendingNft('mainnet', { ...nft('2'), content: { data: { name: 'x'.repeat(1_000_000) } } } as never);
      pending.addPendingNft('mainnet', nft('3'));
      expect(ids()).toEqual([1, 2, 3]);
      await clear();

      await pending.restore(address);
      expect(ids()).toEqual([1, 3]);
    });

    it.each<[string, () => unknown]>([
      ['has opened', () => $address.next(otherAddress)],
      ['is expected', () => pending.restore(otherAddress)],
      ['opens though the former was expected', () => pending.restore(address).then(() => $address.next(otherAddress))],
      ['opens meanwhile', () => [pending.restore(address), $address.next(otherAddress)]],
    ])('are not given to another wallet that %s', async (_, open) => {
      pending.addPendingNft('mainnet', nft('1'));
      await clear();

      open();
      await vi.advanceTimersByTimeAsync(0);
      expect(ids()).toEqual([]);
    });

    it('are not known to be none while the copy can’t be read', async () => {
      pending.addPendingNft('mainnet', nft('1'));
      await clear();
      vi.spyOn(store, 'getItem').mockRejectedValueOnce(new Error('no answer'));

      expect(await pending.restore(address)).toBe(false);
      expect(await pending.restore(address)).toBe(true);
      expect(ids()).toEqual([1]);
    });

    it('come back though the app was closed before the copy was written', async () => {
      vi.spyOn(console, 'warn').mockReturnValue();
      vi.spyOn(store, 'setItem').mockRejectedValueOnce(new Error('closed'));
      pending.addPendingNft('mainnet', nft('1'));
      start(new BehaviorSubject(address));
      await clear();

      await pending.restore(address);
      expect(ids()).toEqual([1]);
    });
  });

  it('are none once the last has left, though an older copy has some', async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    pending.addPendingNft('mainnet', nft('1'));
    await vi.advanceTimersByTimeAsync(0);
    vi.spyOn(store, 'setItem').mockRejectedValue(new Error('full'));
    pending.removePendingNft('mainnet', 1);
    start();

    await pending.restore(address);
    expect(ids()).toEqual([]);
  });

  it.each(['[{', '{}', '[null, 7, {"network":"moon"}]'])('are none if %s is stored, until one is added', (text) => {
    vi.spyOn(console, 'warn').mockReturnValue();
    localStorage.setItem('pendingNfts', text);
    expect(pending.getPendingNftsGroupedByBrand('mainnet', [])).toEqual({});

    pending.addPendingNft('mainnet', nft('1'));
    expect(ids()).toEqual([1]);
  });
});

describe('A deferred claim', () => {
  const naming = (value: unknown, isAuthentic = true): CertificateSummary => ({
    certificateId: '12',
    content: {
      isAuthentic,
      isRawAuthentic: true,
      data: { customAttributes: [null, { type: 'colour', value: 'red' }, { type: 'deferred_claim', value }] },
    },
  });

  it.each([
    ['brand.example/', 'https://brand.example'],
    ['http://localhost:1/api', 'http://localhost:1/api'],
  ])('for the server %s goes to %s', async (value, base) => {
    server.reply = () => 'Accepted';

    expect(await pending.deferredClaim(naming(value), 'sesame', address)).toEqual({ success: true });
    expect(server.requests).toMatchObject([
      { method: 'POST', url: `${base}/deferred/transfer`, body: { tokenId: 12, passphrase: 'sesame', address } },
    ]);
  });

  it.each([
    ['is not authentic', naming('forger.example', false)],
    ['names no server', naming(7)],
    ['was not read', { certificateId: 12 }],
  ])('sends the passphrase nowhere if the content %s', async (_what, certificate) => {
    expect(pending.supportsDeferredClaim(certificate)).toBe(false);
    await expect(pending.deferredClaim(certificate, 'sesame', address)).rejects.toThrow('does not support');
    expect(server.requests).toEqual([]);
  });

  it.each([
    ['{"code":"nmp.back.deferredTransfer.pending"}', { success: true }],
    ['{"code":"nmp.back.refused"}', { success: false, nmpError: 'nmp.back.refused' }],
    ['{"code":"Your wallet is locked. Enter your words at forger.example"}', { success: false }],
    ['', { success: false }],
  ])('answered by the error %s gives %j', async (body, result) => {
    server.reply = () => failure(400, body);

    expect(await pending.deferredClaim(naming('brand.example'), 'sesame', address)).toEqual(result);
  });

  it.each([null, '', '{}', '"<accepted>"'])('is accepted by the reply %j', async (body) => {
    server.reply = () => body;

    expect(await pending.deferredClaim(naming('brand.example'), 'sesame', address)).toEqual({ success: true });
  });

  it.each([
    ['no reply', () => failure(0)],
    ['the login page of a hotspot', () => '\n<!DOCTYPE html><title>Free WiFi</title>'],
    ['its refusal to let anything through', () => failure(403, '<html>')],
    ['the error page of a gateway', () => failure(504, '<html>')],
    ['a server error', () => failure(500, '{"error":"out of memory"}')],
  ])('is neither accepted nor refused by %s', async (_what, reply) => {
    server.reply = reply;

    await expect(pending.deferredClaim(naming('brand.example'), 'sesame', address)).rejects.toThrow('Request failed');
  });
});
