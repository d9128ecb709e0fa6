/**
 * Whether opening or framing an address would run its own content. Browsers skip blanks and control characters before
 * a scheme, and tabs and line breaks inside it.
 */
export const isScriptAddress = (address: unknown): boolean =>
  /^(javascript|vbscript|data):/i.test(String(address).replace(/[\s\p{Cc}]/gu, ''));

/** Whether an address says where it leads. Without a scheme or a host it would be a page of the site that shows it. */
export const isAbsolute = (address: string): boolean => /^\s*([a-z][\w+.-]*:|\/\/)/i.test(address);

/**
 * An address, or the list of a `srcset`, in which "//" is "https://": an iPhone's app is at capacitor://, and would ask for
 * capacitor://brand.example.
 */
export const withScheme = (address: string): string => address.replace(/(^\s*|,\s+)\/\//g, '$1https://');

/**
 * Whether an address that a brand wrote may be framed. The host is compared, not the origin: Android serves the app
 * under both "http:" and "https:".
 */
export function isOtherWebsite(address: string): boolean {
  try {
    const { protocol, host } = new URL(address, document.baseURI);
    return (protocol === 'http:' || protocol === 'https:') && host !== location.host;
  } catch {
    return false;
  }
}
