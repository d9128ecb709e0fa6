/** The page's local storage; undefined outside a page, or where the browser blocks it. */
export function webStorage(): Storage | undefined {
  try {
    const storage = globalThis.localStorage as Storage | undefined;
    return storage?.getItem ? storage : undefined; // Node.js 25 has an empty object there
  } catch {
    return undefined;
  }
}

/** Names in storage, and query keys of the authenticated link. */
export const authorizationsName = 'mivex_authorizations';
export const proxyKeyName = 'mivex_proxyWalletPK';
