/** The page's local storage; undefined outside a page, or where the browser blocks it. */
export function webStorage(): Storage | undefined {
  try {
    return globalThis.localStorage;
  } catch {
    return undefined;
  }
}

/** Names in storage, and query keys of the authenticated link. */
export const authorizationsName = 'mivex_authorizations';
export const proxyKeyName = 'mivex_proxyWalletPK';
