import type { ZerlinHttpClient } from '../core/libs/http-client.ts';
import type { ChainClient } from '../core/libs/chain-client/chain-client.ts';
import type { NETWORK } from './network.ts';

/** The contract-address file of a network. */
export interface ContractAddressFile {
  contractAdresses: Partial<Record<string, string>>;
  gasStation?: string;
  /** The node's address, or a list that begins with it. */
  httpProvider?: string | readonly [string, ...unknown[]];
  chainId: number;
}

export interface GasOptions {
  gas?: number;
  /** Wei; −1 leaves it to the gas station. */
  gasPrice?: number;
}

/** A contract's description and its address on one network. */
export interface ContractEntry {
  abi?: readonly unknown[];
  address?: string;
}

/** The settings of one network, shared by all wallets that one `init` leads to. */
export interface ZerlinConfiguration {
  zerlinHttpClient: ZerlinHttpClient;
  networkName: NETWORK;
  chainId: number;
  protocolVersion: number;
  contractAddresses: ContractAddressFile;
  /** The node. */
  web3Provider: string | ChainClient;
  gasStationURL?: string;
  transactionOptions?: GasOptions;
  /** Host of the certificate links. */
  deepLink: string;
  alternativeDeeplink: readonly string[];
  faucetUrl: string;
  defaultZerlinPrivacyGateway?: string;
  walletReward?: { address: string };
  brandDataHubReward?: { address: string };
  blockchainProxy?: { host?: string; enable?: boolean };

  smartAsset?: ContractEntry;
  identity?: ContractEntry;
  zelk?: ContractEntry;
  store?: ContractEntry;
  creditHistory?: ContractEntry;
  whitelist?: ContractEntry;
  staking?: ContractEntry;
  eventZerlin?: ContractEntry;
  lost?: ContractEntry;
  message?: ContractEntry;
  userAction?: ContractEntry;
  updateSmartAssets?: ContractEntry;
}
