import { deployment } from '@zerlin/deployment';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { address, addressFile } from '../../../test/address-file.ts';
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

    expect(httpFetch).toHaveBeenCalledWith(
      `${deployment.services.contracts}/contractAddresses/newsokol.json?seen`,
      undefined,
    );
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
    ['no contracts are listed', () => readOnlyWallet({ protocolConfiguration: { chainId: 1 } as never })],
    ['no node is named', () => readOnlyWallet({ protocolConfiguration: { ...addressFile, httpProvider: undefined } })],
    ['the network is unknown', () => new Zerlin().init('nowhere' as never, { protocolConfiguration: addressFile })],
  ])('can’t be made when %s', async (_, init) => {
    vi.spyOn(console, 'error').mockReturnValue();

    await expect(init()).rejects.toThrow();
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
