import { deployment } from '@zerlin/deployment';

/** The normalised URL from which to fetch a schema, or undefined unless it lies at or below a trusted address. */
export function trustedSchemaURL(schema: string, trustedAddresses: readonly string[]): string | undefined {
  const url = normalise(schema.replace(/#$/, '')); // an empty fragment is a common spelling of a schema's URL
  for (const address of trustedAddresses) {
    const base = normalise(address);
    if (!base || !url?.startsWith(base)) continue;
    const path = url.slice(base.length);
    // Plain segments only: a query, or a "%2F" or ";" that the server interprets, could lead to another file.
    if (/^(\/[\w.~@+-]+)*$/.test(path)) return withoutFinalSlash(address) + path;
  }
  return undefined;
}

/** An address may be a path of the page's origin. */
function normalise(address: string): string | undefined {
  try {
    return withoutFinalSlash(new URL(address, globalThis.location?.origin ?? deployment.requestPlaceholderOrigin).href);
  } catch {
    return undefined;
  }
}

const withoutFinalSlash = (address: string): string => address.replace(/\/$/, '');
