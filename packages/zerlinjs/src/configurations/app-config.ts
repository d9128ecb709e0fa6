import { deployment, type Network } from '@zerlin/deployment';
import { deepFreeze } from '../core/libs/helpers.ts';
import { NETWORK } from '../models/network.ts';

export interface NetworkConfiguration {
  networkName: NETWORK;
  faucetUrl: string;
  /** Host of the network's certificate links. */
  deepLink: string;
  /** Further hosts whose links belong to the network. */
  alternativeDeeplink: readonly string[];
  /** Which version of the contract ABIs the network uses. */
  protocolVersion: 1 | 2;
}

const firstVersion: readonly NETWORK[] = [NETWORK.testnet, NETWORK.mainnet];

/** The networks that the SDK knows, in the order in which link hosts are looked up. */
export const appConfig = deepFreeze(
  Object.fromEntries(Object.values(NETWORK).map((network) => [network, configure(network)])),
) as Readonly<Record<NETWORK, NetworkConfiguration>>;

function configure(networkName: Network): NetworkConfiguration {
  const [deepLink, ...alternativeDeeplink] = deployment.certificateLinkHosts[networkName];
  return {
    networkName,
    faucetUrl: `${deployment.services.faucet}/faucet?network=${networkName}`,
    deepLink,
    alternativeDeeplink,
    protocolVersion: firstVersion.includes(networkName) ? 1 : 2,
  };
}
