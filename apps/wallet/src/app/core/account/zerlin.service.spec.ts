import { TestBed } from '@angular/core/testing';
import { Platform } from '@ionic/angular';
import { provideTranslateService } from '@ngx-translate/core';
import { Zerlin } from '@zerlin/zerlinjs';
import { firstValueFrom } from 'rxjs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { Keystore } from '../../../../test/keystore';
import { NativeStore } from '../../../../test/native-store';
import { address, otherPhrase, phrase } from '../../../../test/wallets';
import { NativeStorage } from '../native/native-storage';
import { ProxyService } from '../platform/proxy.service';
import { keystoreTimeout } from './secret-store';
import { UserService } from './user.service';
import { RefusedWriteError, UnavailableStoreError, UnreadableStoreError } from './store-errors';
import { ZerlinService, type FailedOpening } from './zerlin.service';

const contractAdresses = Object.fromEntries(
  ['smartAsset', 'identity', 'zelk', 'store', 'creditHistory', 'whitelist', 'staking'].map((name) => [name, address]),
);

/** The default second is too short: the secure store is read with pauses and retries. */
const waitFor = (check: () => void): Promise<void> => vi.waitFor(check, { timeout: 10_000 });

describe('ZerlinService', () => {
  let keystore: Keystore;
  let nativeStore: NativeStore;
  let service: ZerlinService;
  let seen: { addresses: string[]; networks: string[] };
  /** The latest failure of the secure store. */
  let failure: FailedOpening | undefined;
  const fetchFile = vi.fn();

  beforeEach(() => {
    localStorage.clear();
    nativeStore = new NativeStore();
    keystore = new Keystore();
    failure = undefined;
    fetchFile
      .mockReset()
      .mockImplementation(async () =>
        Response.json({ contractAdresses, chainId: 99, httpProvider: 'http://localhost' }),
      );
    vi.stubGlobal('fetch', fetchFile);
    return () => {
      vi.useRealTimers();
      vi.unstubAllGlobals();
      vi.restoreAllMocks();
    };
  });

  /** Restarts the app, keeping the phone's stores. */
  async function start(): Promise<void> {
    TestBed.resetTestingModule();
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService(),
        keystore.provider,
        { provide: NativeStorage, useValue: nativeStore },
        { provide: Platform, useValue: { ready: async () => 'dom' } },
        { provide: ProxyService, useValue: { requestInterceptor: (url: string, config: object) => ({ url, config }) } },
      ],
    });
    service = TestBed.inject(ZerlinService);
    service.$failed.subscribe((each) => (failure = each));
    service.open();
    const record = { addresses: [] as string[], networks: [] as string[] };
    seen = record;
    service.$address.subscribe((each) => record.addresses.push(each));
    service.$walletInitialize.subscribe((network) => record.networks.push(network));
    await TestBed.inject(UserService).initSecureStorage();
  }

  /** Starts with a stored phrase, but without a network. Returns a function that brings the network back. */
  async function startOffline(): Promise<() => void> {
    vi.useFakeTimers(); // or the retries would use the next tests' `fetch`
    vi.spyOn(console, 'error').mockReturnValue();
    keystore.texts.set('mnemonic', phrase);
    const online = fetchFile.getMockImplementation()!;
    fetchFile.mockRejectedValue(new TypeError('offline'));
    await start();
    return () => void fetchFile.mockImplementation(online);
  }

  const stored = (): string | undefined => keystore.texts.get('mnemonic');
  const opened = (times = 1): Promise<void> => waitFor(() => expect(seen.networks).toHaveLength(times));

  it('expects the address of the last run while the wallet can’t open, and none at a first start', async () => {
    const expected: (string | undefined)[] = [];
    await start();
    service.$expectedAddress.subscribe((each) => expected.push(each));
    await waitFor(() => expect(expected).toEqual([undefined, expect.stringMatching(/^0x/)]));

    vi.useFakeTimers(); // or it would open during a later test, with the kept address file
    fetchFile.mockReturnValue(new Promise(() => undefined));
    await start();
    expect(await firstValueFrom(service.$expectedAddress)).toBe(expected[1]);
    expect(seen.addresses).toEqual([]);
  });

  it('creates a wallet at the first start, and finds it at the next, the same on every network', async () => {
    await start();
    await opened();
    expect(stored()!.split(' ')).toHaveLength(12);
    const [created] = seen.addresses;

    await start();
    await opened();
    expect(seen).toEqual({ addresses: [created], networks: ['mainnet'] });
    expect((await service.getWalletInstance('polygon')).address).toBe(created);
  });

  it('creates one wallet when two starts come at once', async () => {
    await start();
    TestBed.inject(UserService).$chainType.set('testnet');
    TestBed.inject(UserService).$chainType.set('mainnet');

    await waitFor(() => expect(seen.addresses.length).toBeGreaterThanOrEqual(2));
    expect(new Set(seen.addresses).size).toBe(1);
    expect(keystore.set).toHaveBeenCalledOnce();
    expect((await service.getWalletInstance('mainnet')).mnemnonic).toBe(stored());
  });

  it('builds one wallet for concurrent callers', async () => {
    const init = vi.spyOn(Zerlin.prototype, 'init');
    keystore.texts.set('mnemonic', phrase);
    await start();
    await opened();

    const wallets = await Promise.all([service.getWalletInstance('polygon'), service.getWalletInstance('polygon')]);

    expect(wallets[0]).toBe(wallets[1]);
    expect(init.mock.calls.map(([network]) => network)).toEqual(['mainnet', 'polygon']);
  });

  it('tells the SDK the main networks, which it asks before it signs a read for a stranger', async () => {
    await start();
    await opened();

    const { mainNetworks = {} } = (await service.getWalletInstance('testnet')).configuration;
    const builders = await Promise.all(Object.values(mainNetworks).map((open) => open()));

    const names = builders.map((builder) => builder.readOnlyWallet().configuration.networkName);
    expect(names).toEqual(['mainnet', 'polygon', 'marvolt', 'norelle', 'quomet']);
  });

  it('replaces the wallet on every network, and publishes the new address', async () => {
    keystore.texts.set('mnemonic', phrase);
    await start();
    await opened();
    await service.getWalletInstance('polygon');
    await expect(firstValueFrom(service.switchWallet(phrase.replace('yellow', 'zoo')))).rejects.toThrow('not valid');

    const wallet = await firstValueFrom(service.switchWallet(otherPhrase));

    expect(stored()).toBe(otherPhrase);
    expect(seen).toEqual({ addresses: [address, wallet.address], networks: ['mainnet', 'mainnet'] });
    expect((await service.getWalletInstance('polygon')).address).toBe(wallet.address);
  });

  it('announces the imported wallet though the store can’t be read right after the import', async () => {
    keystore.texts.set('mnemonic', phrase);
    await start();
    await opened();
    keystore.remove.mockImplementation(async (key) => {
      if (key === 'formerMnemonic') keystore.get.mockRejectedValue(new Error('busy'));
    });

    const wallet = await firstValueFrom(service.switchWallet(otherPhrase));

    expect([wallet.mnemnonic, seen.addresses]).toEqual([otherPhrase, [address, wallet.address]]);
  });

  it('keeps the wallet and fails when another one can’t be written', async () => {
    keystore.texts.set('mnemonic', phrase);
    await start();
    await opened();
    keystore.set.mockRejectedValue(new Error('refused'));

    await expect(firstValueFrom(service.switchWallet(otherPhrase))).rejects.toThrow('does not take');

    expect(seen.addresses).toEqual([address]);
    expect((await service.getWalletInstance('mainnet')).address).toBe(address);
  });

  it('keeps the wallet while there is no network to open another one', async () => {
    await startOffline();

    await expect(firstValueFrom(service.switchWallet(otherPhrase))).rejects.toThrow();

    expect(stored()).toBe(phrase);
  });

  it('keeps the wallet while the store can’t be read', async () => {
    keystore.texts.set('mnemonic', phrase);
    await start();
    await opened();
    keystore.get.mockRejectedValue(new Error('busy'));

    expect((await service.getWalletInstance('mainnet')).address).toBe(address);
  });

  it('reads from a network before the store gives out the phrase', async () => {
    keystore.get.mockRejectedValue(new Error('locked'));
    await start();

    expect((await service.openReader('polygon')).configuration.networkName).toBe('polygon');
    expect(seen.addresses).toEqual([]);
  });

  it('announces the wallet of a newer phrase once the keystore gives it out', async () => {
    keystore.texts.set('formerMnemonic', phrase); // the app was closed in the middle of an import
    await nativeStore.setItem('walletAddress', address);
    await start();
    await opened();

    keystore.texts.set('mnemonic', otherPhrase);
    await TestBed.inject(UserService).initSecureStorage(); // at a resume
    await opened(2);
    const wallet = await service.getWalletInstance('polygon');
    expect([wallet.mnemnonic, seen.addresses]).toEqual([otherPhrase, [address, wallet.address]]);
  });

  it('opens again for every chain type that is set, and replays the first network first', async () => {
    keystore.texts.set('mnemonic', phrase);
    await start();
    await opened();

    service.switchChainType('testnet');
    await opened(3);
    service.switchChainType('testnet');
    await opened(5);

    expect(seen.networks).toEqual(['mainnet', 'testnet', 'mainnet', 'testnet', 'mainnet']);
    expect(await firstValueFrom(service.$walletInitialize)).toBe('mainnet');
  });

  it('waits for the network, and announces no wallet before', async () => {
    vi.useFakeTimers();
    vi.spyOn(console, 'error').mockReturnValue();
    const offline = new TypeError('offline');
    fetchFile.mockRejectedValueOnce(offline).mockRejectedValueOnce(offline); // the browser's copy, then the server
    await start();
    await vi.advanceTimersByTimeAsync(1000);
    expect(seen.networks).toEqual([]);

    await vi.advanceTimersByTimeAsync(5000);
    expect(seen.networks).toEqual(['mainnet']);
  });

  describe('opens though an address file is missing:', () => {
    const without = (file: string) => {
      const online = fetchFile.getMockImplementation()!;
      fetchFile.mockImplementation(async (url: string) =>
        String(url).endsWith(file) ? Response.json('gone', { status: 404 }) : online(url),
      );
      return () => void fetchFile.mockImplementation(online);
    };
    beforeEach(() => {
      vi.spyOn(console, 'error').mockReturnValue();
      keystore.texts.set('mnemonic', phrase);
    });

    it('that of the test network which was visited last, and then only that network fails, until the file is back', async () => {
      await nativeStore.setItem('userChainType', 'testnet');
      const restore = without('newsokol.json');
      await start();
      await opened();

      await expect(service.waitForWallet('testnet')).rejects.toThrow('newsokol.json');
      restore();
      expect((await service.waitForWallet('testnet')).address).toBe(address);
    });

    it('the edition’s own, at a first start', async () => {
      without('newpoacore.json');
      await start();
      await opened();

      expect(seen).toEqual({ addresses: [address], networks: ['mainnet'] });
      expect((await service.waitForWallet()).address).toBe(address);
      await expect(service.waitForWallet('mainnet')).rejects.toThrow('newpoacore.json');
      const imported = await firstValueFrom(service.switchWallet(otherPhrase));
      expect(seen.addresses).toEqual([address, imported.address]);
    });

    it('all of them, after one good start', async () => {
      await start();
      await opened();

      without('.json');
      await start();
      await opened();
      expect((await service.waitForWallet()).address).toBe(address);
    });
  });

  it.each([
    ['the network returns', () => window.dispatchEvent(new Event('online'))],
    ['somebody waits for the wallet', () => service.waitForAddress()],
  ])('cuts a long pause between its attempts short when %s', async (_when, wake) => {
    const goOnline = await startOffline();
    await vi.advanceTimersByTimeAsync(35_000);

    goOnline();
    void wake();
    await vi.advanceTimersByTimeAsync(5000);
    expect(seen.networks).toEqual(['mainnet']);
  });

  it('lets callers wait for the wallet and its address, but not for ever', async () => {
    const goOnline = await startOffline();

    const early = Promise.allSettled([service.waitForWallet('polygon'), service.waitForAddress()]);
    await vi.advanceTimersByTimeAsync(30_000);
    expect(await early).toMatchObject([
      { reason: { name: 'UnreachableError' } },
      { reason: { name: 'UnreachableError' } },
    ]);

    const late = Promise.all([service.waitForWallet('polygon', 60_000), service.waitForAddress(60_000)]);
    goOnline();
    await vi.advanceTimersByTimeAsync(40_000);
    const [wallet, announced] = await late;
    expect(wallet).toBe(await service.getWalletInstance('polygon'));
    expect(announced).toBe(address);
  });

  describe('reports a failure, and announces no wallet,', () => {
    const failedWith = (kind: typeof UnreadableStoreError | typeof UnavailableStoreError): Promise<void> =>
      waitFor(() => expect(failure?.error).toBeInstanceOf(kind));

    it('when the first phrase can’t be written', async () => {
      keystore.set.mockRejectedValue(new Error('refused'));
      await start();
      await failedWith(RefusedWriteError);
      expect([stored(), seen.addresses]).toEqual([undefined, []]);

      keystore.set.mockReset().mockImplementation(async (key, text) => void keystore.texts.set(key, text));
      failure!.retry();
      await opened();
      expect(stored()).toBeDefined();
    });

    it('when the first write is never answered', async () => {
      vi.useFakeTimers();
      keystore.set.mockReturnValueOnce(new Promise(() => undefined));
      await start();
      await waitFor(() => expect(keystore.set).toHaveBeenCalled());
      await vi.advanceTimersByTimeAsync(keystoreTimeout);
      expect([failure?.error, seen.addresses]).toEqual([expect.any(RefusedWriteError), []]);

      failure!.retry();
      await opened();
    });

    it('when the keystore never answers', async () => {
      vi.useFakeTimers();
      keystore.texts.set('mnemonic', phrase);
      keystore.get.mockReturnValue(new Promise(() => undefined));
      await start();
      await waitFor(() => expect(keystore.get).toHaveBeenCalled());
      await vi.advanceTimersByTimeAsync(keystoreTimeout);
      expect([failure?.error, stored(), seen.addresses]).toEqual([expect.any(UnavailableStoreError), phrase, []]);

      keystore.get.mockReset();
      failure!.retry();
      await opened();
      expect(seen.addresses).toEqual([address]);
    });

    it('when the keystore has lost the phrase, which is replaced only if the user gives it up', async () => {
      keystore.texts.set('mnemonic', phrase);
      await start();
      await opened();

      keystore.texts.clear();
      await start();
      await failedWith(UnreadableStoreError);
      expect([stored(), seen.addresses]).toEqual([undefined, []]);

      keystore.texts.set('mnemonic', phrase); // the phone was restarted
      failure!.retry();
      await opened();
      expect(seen.addresses).toEqual([address]);

      keystore.texts.clear();
      failure = undefined;
      await start();
      await failedWith(UnreadableStoreError);
      await firstValueFrom(TestBed.inject(UserService).clearSecureStorage());
      failure!.retry();
      await opened();
      expect(stored()).not.toBe(phrase);
    });
  });
});
