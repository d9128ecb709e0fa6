import { looksLikeRecoveryPhrase } from '../../core/helpers/looks-like-recovery-phrase';
import { maskSecrets } from '../../core/helpers/mask-secrets';
import { parseUrl } from '../../core/helpers/parse-url';
import { getWcLinkFromDeeplink, isWcDummyLink } from '../dapps/wallet-connect-link';
import { nativePrefix } from './deep-link-object';

/**
 * What analytics may learn of a link. A link of a known form stays whole, and the logger masks its secrets. Of any
 * other only the origin is left: a redirect link, a dispatcher link or a partner's code claims a product by itself.
 */
export function loggableLink(link: string, leadsToPage: boolean): string {
  const url = parseUrl(link);
  if (!url || looksLikeRecoveryPhrase(link)) return '***';
  const isCertificateOrBadge = maskSecrets(url.pathname) !== url.pathname;
  const isWalletConnect = isWcDummyLink(link) || getWcLinkFromDeeplink(link) !== null;
  if (isCertificateOrBadge || isWalletConnect || leadsToPage || link.startsWith(nativePrefix)) return link;
  return `${url.protocol}//${url.host}/***`;
}
