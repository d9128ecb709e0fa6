import type { Params } from '@angular/router';
import type { Network } from '@zerlin/deployment';
import { getChainTypeFromNetwork } from '../../../config/chain-types';
import { environment } from '../../../environments/environment';
import { isWebAddress, parseUrl } from '../../core/helpers/parse-url';
import { passphraseOfRoute } from '../../core/platform/certificate-route';
import type { ClaimedSource, SharedSource } from '../certificates/promised/pending-certificate-reader.service';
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
  const network = webLink ? networkOfPage() : knownNetwork(route['network']);
  if (!certificateId || !/^\d+$/.test(certificateId) || !network) return undefined;
  return { network, certificateId, passphrase: passphraseOfRoute(passphrase), method };
}

/** Undefined on any other route, and for a text that is neither an id nor a web address. */
export function pendingSourceOfRoute(params: Params): SharedSource | ClaimedSource | undefined {
  // The router has decoded it: decoding it again would break a label that holds a "%" or an "&".
  const { pendingCertificateIdOrUrl: idOrUrl = '', ...route } = params as Record<string, string | undefined>;
  const network = knownNetwork(route['network']);
  if (!network) return undefined;
  if (/^\d+$/.test(idOrUrl)) return { network, certificateId: Number(idOrUrl) };
  const endpoint = parseUrl(idOrUrl);
  return isWebAddress(endpoint) ? { network, endpoint } : undefined;
}

function knownNetwork(name?: string): Network | undefined {
  const network = name?.toLowerCase();
  return getChainTypeFromNetwork(network) ? (network as Network) : undefined;
}

/** The web edition is opened under the link's host. On another network the same id is another certificate. */
const networkOfPage = (): Network => getChainFromWhitelabelHostname(location.hostname) ?? environment.network;
