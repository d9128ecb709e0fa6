import * as v from 'valibot';
import { appConfig } from '../../configurations/app-config.ts';
import { contracts } from '../../configurations/contracts.ts';
import type { ContractAddressFile, ZerlinConfiguration } from '../../models/configuration.ts';
import { networkURL } from '../../models/network-url.ts';
import type { NETWORK } from '../../models/network.ts';
import { isAddress } from '../libs/addresses.ts';
import { ChainClient } from '../libs/chain-client/chain-client.ts';
import { ZerlinHttpClient } from '../libs/http-client.ts';
import { deferRejection } from '../libs/promise/defer-rejection.ts';
import { withTimeout } from '../libs/promise/with-timeout.ts';
import type { CustomConfiguration, KeptFiles } from './zerlin.ts';

/** Milliseconds after which the last good address file stands in for a new one. */
const addressesTimeout = 5000;

const Address = v.custom<string>(isAddress);

/** What no network can do without. The file decides which contracts the wallet trusts, so nothing else is kept. */
const AddressFile = v.looseObject({
  contractAdresses: v.looseObject({ smartAsset: Address, identity: Address }),
  chainId: v.number(),
});

/** Merges the network's built-in settings, its address file and the caller's settings, which take precedence. */
export async function configure(networkName: NETWORK, custom: CustomConfiguration): Promise<ZerlinConfiguration> {
  const http = new ZerlinHttpClient();
  if (custom.httpInterceptor) http.setRequestInterceptor(custom.httpInterceptor.httpRequestInterceptor);
  if (custom.httpFetch) http.setHttpFetch(custom.httpFetch);
  if (custom.dateReader) http.dateReader = custom.dateReader;

  const network = appConfig[networkName];
  if (!network) throw new Error(`There is no network ${networkName}`);
  const addresses =
    custom.protocolConfiguration || (await readAddresses(http, networkURL[networkName], custom.keptFiles));

  return {
    ...contractEntries(addresses, network.protocolVersion),
    zerlinHttpClient: http,
    networkName: network.networkName,
    chainId: addresses.chainId,
    protocolVersion: network.protocolVersion,
    contractAddresses: addresses,
    web3Provider: custom.httpProvider || connect(addresses.httpProvider),
    gasStationURL: custom.gasStation || addresses.gasStation,
    deepLink: custom.deepLink || network.deepLink,
    alternativeDeeplink: network.alternativeDeeplink,
    faucetUrl: custom.faucetUrl || network.faucetUrl,
    defaultZerlinPrivacyGateway: custom.defaultZerlinPrivacyGateway,
    blockchainProxy: custom.blockchainProxy,
    mainNetworks: custom.mainNetworks,
    // Set only when given: an undefined value would override the default.
    ...(custom.transactionOptions && { transactionOptions: custom.transactionOptions }),
    ...(hasAddress(custom.walletReward) && { walletReward: custom.walletReward }),
    ...(hasAddress(custom.brandDataHubReward) && { brandDataHubReward: custom.brandDataHubReward }),
  };
}

async function readAddresses(http: ZerlinHttpClient, url: string, kept?: KeptFiles): Promise<ContractAddressFile> {
  const fetched = deferRejection(fetchAddresses(http, url, kept));
  const last = await kept?.getItem(url).catch(() => undefined);
  return isAddressFile(last) ? withTimeout(addressesTimeout, fetched).catch(() => last) : fetched;
}

async function fetchAddresses(http: ZerlinHttpClient, url: string, kept?: KeptFiles): Promise<ContractAddressFile> {
  try {
    const file = await http.fetchKept(url, isAddressFile);
    if (!isAddressFile(file)) throw new Error('The reply is no address file');
    void kept?.setItem(url, file).catch(() => undefined);
    return file;
  } catch (error) {
    console.error(`${url} not working`);
    throw new Error(`The contract addresses can't be read from ${url}`, { cause: error });
  }
}

const isAddressFile = (file: unknown): file is ContractAddressFile => v.is(AddressFile, file);

/** Pairs each contract's address with its ABI, which is undefined for a contract that the SDK doesn't know. */
function contractEntries({ contractAdresses }: ContractAddressFile, protocolVersion: number) {
  if (!contractAdresses) throw new Error('The contract addresses are missing');
  const interfaces = contracts[protocolVersion];
  return Object.fromEntries(
    Object.entries(contractAdresses).flatMap(([key, address]) => {
      if (interfaces) return [[key, { abi: interfaces[key], address }]];
      console.warn(`this contract is not working ${key}`);
      return [];
    }),
  );
}

function connect(provider: ContractAddressFile['httpProvider']): string | ChainClient {
  if (!provider) throw new Error('No node is named for this network');
  return typeof provider === 'string' ? provider : new ChainClient(...provider);
}

const hasAddress = (reward?: { address?: string }): reward is { address: string } => Boolean(reward?.address);
