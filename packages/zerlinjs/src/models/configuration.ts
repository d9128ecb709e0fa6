import type { Abi } from 'viem';
import type { ChainClient } from '../core/libs/chain-client/chain-client.ts';
import type { ZerlinHttpClient } from '../core/libs/http-client.ts';
import type { ZerlinWalletBuilder } from '../core/wallet/wallet-builder.ts';
import type { NETWORK } from './network.ts';

/** The contract-address file of a network. */
export interface ContractAddressFile {
  contractAdresses: Partial<Record<string, string>>;
  gasStation?: string;
  /** The node's URL, alone or with connection options. */
  httpProvider?: string | ConstructorParameters<typeof ChainClient>;
  chainId: number;
}

export interface GasOptions {
  gas?: number;
  /** Wei; −1 leaves it to the gas station. */
  gasPrice?: number;
}

/** A contract's ABI and its address on one network. */
export interface ContractEntry {
  abi?: Abi;
  address?: string;
}

/** The names under which address files list the protocol's contracts. */
export type ContractKey =
  | 'smartAsset'
  | 'identity'
  | 'zelk'
  | 'store'
  | 'creditHistory'
  | 'whitelist'
  | 'staking'
  | 'eventZerlin'
  | 'lost'
  | 'message'
  | 'userAction'
  | 'updateSmartAssets';

/** The settings of one network, shared by all wallets from one `init` call. */
export interface ZerlinConfiguration extends Partial<Record<ContractKey, ContractEntry>> {
  zerlinHttpClient: ZerlinHttpClient;
  networkName: NETWORK;
  chainId: number;
  protocolVersion: number;
  contractAddresses: ContractAddressFile;
  /** The node's URL, or a client for it. */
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
  /** The main networks. They are asked before the wallet signs a read for an issuer that none of them has approved. */
  mainNetworks?: Partial<Record<NETWORK, () => Promise<ZerlinWalletBuilder>>>;
}
