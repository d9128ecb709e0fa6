import type { Network } from '@zerlin/deployment';
import { environment } from '../../../environments/environment';

/** The network of each host of certificate links. */
export const WHITELABEL_HOSTNAMES_TO_CHAIN: ReadonlyMap<string, Network> = new Map(
  Object.entries(environment.certificateLinkHosts).flatMap(([network, hosts]) =>
    hosts.map((host) => [host.toLowerCase(), network as Network]),
  ),
);

export function getChainFromWhitelabelHostname(hostname: string): Network | null {
  return WHITELABEL_HOSTNAMES_TO_CHAIN.get(hostname.toLowerCase()) ?? null;
}
