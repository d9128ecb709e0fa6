/**
 * Whether opening or framing an address would run its own content. Browsers skip blanks and control characters before
 * a scheme, and tabs and line breaks inside it.
 */
export const isScriptAddress = (address: unknown): boolean =>
  /^(javascript|vbscript|data):/i.test(String(address).replace(/[\s\p{Cc}]/gu, ''));
