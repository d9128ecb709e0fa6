import { deployment } from '@zerlin/deployment';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { address, addressFile } from '../../../test/address-file.ts';
import type { ContractAddressFile } from '../../models/configuration.ts';
import type { HttpFetch } from '../libs/http-client.ts';
import type { ZerlinWallet } from '../wallet/zerlin-wallet.ts';
import { Zerlin, type CustomConfiguration } from './zerlin.ts';

const readOnlyWallet = async (custom: CustomConfiguration = {}) =>
  (await new Zerlin().init('testnet', { protocolConfiguration: addressFile, ...custom })).readOnlyWallet();

const servicesOf = (wallet: ZerlinWallet) => wallet['services'];

describe('A network’s wallets', () => {
  afterEach(() => vi.restoreAllMocks());

  it('need only the address file, fetched with the custom fetch and interceptor', async () => {
    const httpFetch = vi.fn<HttpFetch>().mockResolvedValue(addressFile);
    const httpRequestInterceptor = vi.fn((url: string) => ({ url: `${url}?seen` }));

    const builder = await new Zerlin().init(undefined, { httpFetch, httpInterceptor: { httpRequestInterceptor } });
    const { configuration, web3, contracts } = builder.readOnlyWallet();

    const addresses = `${deployment.services.contracts}/contractAddresses/newsokol.json?seen`;
    expect(httpFetch.mock.calls.map(([url]) => url)).toEqual([addresses]);
    expect(configuration).toMatchObject({
      networkName: 'testnet',
      chainId: 77,
      transactionOptions: { gas: 500_000, gasPrice: -1 },
      brandDataHubReward: { address: deployment.brandRewardAddress },
    });
    expect(web3.url).toBe('/node');
    expect(contracts.storeContract.options.address).toBe(address(4));
    expect(contracts.eventContract).toBeUndefined();
  });

  it('ask nobody for anything while they are made from given addresses', async () => {
    const httpRequestInterceptor = vi.fn((url: string) => ({ url }));

    await readOnlyWallet({ httpInterceptor: { httpRequestInterceptor } });

    expect(httpRequestInterceptor).not.toHaveBeenCalled();
  });

  it.each([
    ['a record', { 'X-Key': 'abc' }],
    ['a list', [{ name: 'X-Key', value: 'abc' }]],
    ['pairs', [['X-Key', 'abc']] as [string, string][]],
  ])('send their node the headers that the address file has as %s', async (_, headers) => {
    const node = vi.fn<typeof fetch>(async () => Response.json({ jsonrpc: '2.0', id: 1, result: '0x4d' }));
    vi.stubGlobal('fetch', node);
    onTestFinished(() => void vi.unstubAllGlobals());
    const httpProvider: ContractAddressFile['httpProvider'] = ['https://node.example', { headers }];
    const { web3 } = await readOnlyWallet({ protocolConfiguration: { ...addressFile, httpProvider } });

    expect(await web3.getChainId()).toBe(77);

    expect(new Headers(node.mock.lastCall![1]!.headers).get('X-Key')).toBe('abc');
  });

  it.each<[string, CustomConfiguration, object]>([
    ['its own node', { httpProvider: 'http://mine.example' }, { web3Provider: 'http://mine.example' }],
    ['gas options as a whole', { transactionOptions: { gas: 1 } }, { transactionOptions: { gas: 1 } }],
    [
      'no reward without an address',
      { walletReward: {} },
      { walletReward: { address: deployment.walletRewardAddress } },
    ],
    [
      'a link host, beside the others',
      { deepLink: 'brand.example' },
      { deepLink: 'brand.example', alternativeDeeplink: deployment.certificateLinkHosts.testnet.slice(1) },
    ],
  ])('take from the caller %s', async (_, custom, expected) => {
    expect((await readOnlyWallet(custom)).configuration).toMatchObject(expected);
  });

  it.each<[string, () => Promise<unknown>]>([
    [
      'the address file can’t be read',
      () => new Zerlin().init('testnet', { httpFetch: () => Promise.reject(new Error()) }),
    ],
    [
      'the address file lists no contracts',
      () => new Zerlin().init('testnet', { httpFetch: async () => ({ ...addressFile, contractAdresses: {} }) }),
    ],
    ['no contracts are listed', () => readOnlyWallet({ protocolConfiguration: { chainId: 1 } as never })],
    ['no node is named', () => readOnlyWallet({ protocolConfiguration: { ...addressFile, httpProvider: undefined } })],
    ['the network is unknown', () => new Zerlin().init('nowhere' as never, { protocolConfiguration: addressFile })],
  ])('can’t be made when %s', async (_, init) => {
    vi.spyOn(console, 'error').mockReturnValue();

    await expect(init()).rejects.toThrow();
  });

  it.each<[string, HttpFetch]>([
    ['a page', async () => '<html>We are back soon</html>'],
    ['a redirect that leads nowhere', () => Promise.reject(new Error('404'))],
  ])('ask the server if the browser has kept %s in place of the address file', async (_, readKept) => {
    const httpFetch: HttpFetch = async (url, config, options) =>
      options?.cache === 'reload' ? addressFile : readKept(url, config, options);

    expect((await new Zerlin().init('testnet', { httpFetch })).readOnlyWallet().configuration.chainId).toBe(77);
  });

  it.each(['TimeoutError', 'AbortError'])('wait for a silent server only once: %s', async (name) => {
    vi.spyOn(console, 'error').mockReturnValue();
    const httpFetch = vi.fn(() => Promise.reject(new Error('', { cause: new DOMException('', name) })));

    await expect(new Zerlin().init('testnet', { httpFetch })).rejects.toThrow();
    expect(httpFetch).toHaveBeenCalledOnce();
  });

  describe('keep the last good address file, which serves', () => {
    const url = `${deployment.services.contracts}/contractAddresses/newsokol.json`;
    const newer = { ...addressFile, chainId: 78 };
    const offline = () => Promise.reject(new TypeError('offline'));
    const chainIdOf = async (httpFetch: HttpFetch, kept: Map<string, unknown>) => {
      const keptFiles = {
        getItem: async (key: string) => kept.get(key) ?? Promise.reject(new Error('absent')),
        setItem: async (key: string, file: unknown) => kept.set(key, file),
      };
      return (await new Zerlin().init('testnet', { httpFetch, keptFiles })).readOnlyWallet().configuration.chainId;
    };

    beforeEach(() => void vi.spyOn(console, 'error').mockReturnValue());
    afterEach(() => void vi.useRealTimers());

    it.each<[string, HttpFetch]>([
      ['without a network', offline],
      ['while the server is silent', () => new Promise(() => undefined)],
      ['while the server is busy', async () => ({ message: 'Too many requests' })],
      ['while an error page has its place', async () => '<html>'],
      ['while the list is empty', async () => ({ ...newer, contractAdresses: {} })],
    ])('%s', async (_, httpFetch) => {
      vi.useFakeTimers();
      const kept = new Map();
      expect(await chainIdOf(async () => addressFile, kept)).toBe(77);

      const chainId = chainIdOf(httpFetch, kept);
      await vi.advanceTimersByTimeAsync(5000);

      expect(await chainId).toBe(77);
      expect([...kept]).toEqual([[url, addressFile]]);
    });

    it('until a new one comes, however late', async () => {
      vi.useFakeTimers();
      const kept = new Map<string, unknown>([[url, addressFile]]);
      const late = new Promise((resolve) => setTimeout(() => resolve(newer), 8000));

      const chainId = chainIdOf(() => late, kept);
      await vi.advanceTimersByTimeAsync(10_000);

      expect([await chainId, kept.get(url)]).toEqual([77, newer]);
      expect(await chainIdOf(async () => addressFile, kept)).toBe(77);
      expect(await chainIdOf(async () => newer, kept)).toBe(78);
    });

    it('only in its own form', async () => {
      await expect(chainIdOf(offline, new Map([[url, { message: 'Too many requests' }]]))).rejects.toThrow();
    });
  });

  it('find a contract by its handle’s name and by its address as it is configured', async () => {
    const { contracts, configuration } = await readOnlyWallet({
      protocolConfiguration: {
        ...addressFile,
        contractAdresses: { ...addressFile.contractAdresses, store: address(0xab) },
      },
    });

    expect(configuration.store?.address).toBe(address(0xab));
    expect(contracts.getInstanceFromAddressOrName('storeContract')).toBe(contracts.storeContract);
    expect(contracts.getInstanceFromAddressOrName(address(0xab))).toBe(contracts.storeContract);
    expect(contracts.getInstanceFromAddressOrName(address(0xab).toUpperCase())).toBeUndefined();
  });

  it('share the store that the host gave before they were made', async () => {
    const before = await readOnlyWallet();
    const setStoreItem = vi.fn();
    new Zerlin().setStore({ hasItem: async () => false, getStoreItem: async () => undefined, setStoreItem });
    const after = await readOnlyWallet();

    await servicesOf(before).cache.set('messages', 1, 'own');
    await servicesOf(after).cache.set('messages', 1, 'shared');

    expect(setStoreItem.mock.calls.map(([, value]) => value)).toEqual(['shared']);
    new Zerlin().setStore(undefined as never);
  });
});
