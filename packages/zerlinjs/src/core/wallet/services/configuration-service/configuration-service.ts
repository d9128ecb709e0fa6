import { deployment } from '@zerlin/deployment';
import type { ZerlinConfiguration } from '../../../../models/configuration.ts';
import { appConfig } from '../../../../configurations/app-config.ts';
import { isSameAddress } from '../../../libs/addresses.ts';
import { KeyWalletBuilder } from '../../key-wallet-builder.ts';

type Defaults = 'walletReward' | 'brandDataHubReward' | 'transactionOptions';
export type WalletConfiguration = ZerlinConfiguration & Required<Pick<ZerlinConfiguration, Defaults>>;

export const defaultZerlinConfiguration: Required<Pick<ZerlinConfiguration, Defaults>> = {
  walletReward: { address: deployment.walletRewardAddress },
  brandDataHubReward: { address: deployment.brandRewardAddress },
  transactionOptions: { gas: 500_000, gasPrice: -1 },
};

/** The settings of the wallet's network, completed with defaults. */
export class ConfigurationService {
  private stored!: ZerlinConfiguration;
  readonly supportedConfigurations = appConfig;

  /** Returns a new object on each access. */
  get zerlinConfiguration(): WalletConfiguration {
    return { ...defaultZerlinConfiguration, ...this.stored } as WalletConfiguration;
  }

  set zerlinConfiguration(configuration: ZerlinConfiguration) {
    this.stored = configuration;
  }

  /** The name under which the network's address file lists a contract. */
  readonly getContractNameFromAddress = (address: string): string | undefined =>
    Object.entries(this.stored.contractAddresses.contractAdresses).find(([, listed]) =>
      isSameAddress(listed, address),
    )?.[0];

  readonly isProxyEnable = (): boolean => this.stored.blockchainProxy?.enable ?? false;

  readonly getBlockChainProxyEndpoint = (): string => this.stored.blockchainProxy?.host || deployment.services.indexing;

  /** For short-lived wallets, such as that of a passphrase. */
  readonly walletFactory = (): KeyWalletBuilder => new KeyWalletBuilder(this.zerlinConfiguration);
}
