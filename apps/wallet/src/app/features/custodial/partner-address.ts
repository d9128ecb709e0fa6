import { environment } from '../../../environments/environment';

/** The address that a link names, if it is one of a partner's. Anybody can write such a link. */
export function partnerAddress(address: string | undefined): string | undefined {
  if (!address) return undefined;
  try {
    const { protocol, origin, href } = new URL(address);
    // As it was read here: another reader might find another host in the same text.
    return protocol === 'https:' && environment.zerlinCustodial.partnerOrigins.includes(origin) ? href : undefined;
  } catch {
    return undefined;
  }
}
