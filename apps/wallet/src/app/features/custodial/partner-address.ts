import { environment } from '../../../environments/environment';

/** Returns a URL from an untrusted link only if it is an https URL of a known partner. */
export function partnerAddress(address: string | undefined): string | undefined {
  if (!address) return undefined;
  try {
    const { protocol, origin, href } = new URL(address);
    // Return the normalised URL: another parser might find a different host in the original text.
    return protocol === 'https:' && environment.zerlinCustodial.partnerOrigins.includes(origin) ? href : undefined;
  } catch {
    return undefined;
  }
}
