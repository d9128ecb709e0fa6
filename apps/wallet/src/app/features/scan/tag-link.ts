/** The prefixes that the first byte of an NFC URI record stands for. Any other code adds none. */
const TNFPrefix: Record<number, string> = {
  /* eslint-disable no-restricted-syntax -- prefixes of the NFC standard, not host names */
  1: 'http://www.',
  2: 'https://www.',
  /* eslint-enable no-restricted-syntax */
  3: 'http://',
  4: 'https://',
  5: 'tel:',
  6: 'mailto:',
  29: 'file://',
};

const nfcPrefix = (code: number): string => TNFPrefix[code] ?? '';

/** The link in the payload of a tag's URI record. Empty for a blank tag. */
export function linkOfTag([code = 0, ...rest]: readonly number[] = []): string {
  return nfcPrefix(code) + new TextDecoder().decode(Uint8Array.from(rest)).trim();
}
