import { appConfig } from '../../configurations/app-config.ts';
import { contracts } from '../../configurations/contracts.ts';
import type { ContractAddressFile, ZerlinConfiguration } from '../../models/configuration.ts';
import { networkURL } from '../../models/network-url.ts';
import type { NETWORK } from '../../models/network.ts';
import { ChainClient } from '../libs/chain-client/chain-client.ts';
import { ZerlinHttpClient } from '../libs/http-client.ts';
import type { CustomConfiguration } from './zerlin.ts';

/** Merges the network's built-in settings, its address file and the caller's settings, which take precedence. */
export async function configure(networkName: NETWORK, custom: CustomConfiguration): Promise<ZerlinConfiguration> {
  const http = new ZerlinHttpClient();
  if (custom.httpInterceptor) http.setRequestInterceptor(custom.httpInterceptor.httpRequestInterceptor);
  if (custom.httpFetch) http.setHttpFetch(custom.httpFetch);
  if (custom.dateReader) http.dateReader = custom.dateReader;

  const network = appConfig[networkName];
  if (!network) throw new Error(`There is no network ${networkName}`);
  const addresses = custom.protocolConfiguration || (await fetchAddresses(http, networkURL[networkName]));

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
    trustedSchemas: custom.trustedSchemas,
    mainNetworks: custom.mainNetworks,
    // Set only when given: an undefined value would override the default.
    ...(custom.transactionOptions && { transactionOptions: custom.transactionOptions }),
    ...(hasAddress(custom.walletReward) && { walletReward: custom.walletReward }),
    ...(hasAddress(custom.brandDataHubReward) && { brandDataHubReward: custom.brandDataHubReward }),
  };
}

async function fetchAddresses(http: ZerlinHttpClient, url: string): Promise<ContractAddressFile> {
  try {
    return (await http.fetch(url)) as ContractAddressFile;
  } catch (error) {
    console.error(`${url} not working`);
    throw new Error(`The contract addresses can't be read from ${url}`, { cause: error });
  }
}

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
