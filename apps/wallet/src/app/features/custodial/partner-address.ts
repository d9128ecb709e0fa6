import { environment } from '../../../environments/environment';
import { parseUrl } from '../../core/helpers/parse-url';

/** Returns a URL from an untrusted link only if it is an https URL of a known partner. */
export function partnerAddress(address: string | undefined): string | undefined {
  const url = parseUrl(address ?? '');
  const isPartner = url?.protocol === 'https:' && environment.zerlinCustodial.partnerOrigins.includes(url.origin);
  // Return the normalised URL: another parser might find a different host in the original text.
  return isPartner ? url.href : undefined;
}
