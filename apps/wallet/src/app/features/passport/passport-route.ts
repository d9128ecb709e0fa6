import type { Params } from '@angular/router';
import type { Network } from '@zerlin/deployment';
import { getChainTypeFromNetwork } from '../../../config/chain-types';
import { environment } from '../../../environments/environment';
import { passphraseOfRoute } from '../../core/platform/certificate-route';
import { getChainFromWhitelabelHostname } from '../incoming-links/whitelabel-hosts';

/** The certificate that a passport's route names. */
export interface PassportTarget {
  network: Network;
  certificateId: string;
  passphrase?: string;
  /** What the link asks for: "requestOwnership", "proof", … */
  method?: string;
}

/** Undefined if the route names no certificate on a known network, as the route of a pending certificate. */
export function targetOfRoute(params: Params): PassportTarget | undefined {
  const { method, certificateIdAndpassphrase: webLink, ...route } = params as Record<string, string | undefined>;
  const [certificateId, passphrase] = webLink?.split(',') ?? [route['certificateId'], route['passphrase']];
  const network = webLink ? networkOfPage() : route['network']?.toLowerCase();
  if (!certificateId || !/^\d+$/.test(certificateId) || !getChainTypeFromNetwork(network)) return undefined;
  return { network: network as Network, certificateId, passphrase: passphraseOfRoute(passphrase), method };
}

/** The web edition is opened under the link's host. On another network the same id is another certificate. */
const networkOfPage = (): Network => getChainFromWhitelabelHostname(location.hostname) ?? environment.network;
