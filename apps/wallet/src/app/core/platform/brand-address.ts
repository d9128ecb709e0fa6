import { parseUrl } from '../helpers/parse-url';
import type { BrowserService } from './browser.service';

/** What iOS 16 refuses too, and the URL parser leaves in a query or behind `tel:`. */
const leftByParser = /[ "<>\\^`{|}]/g;

/**
 * An address that a brand wrote, in the form that all phones take: iOS 16 refuses accents and blanks, Android "Https://".
 * Undefined if it has no scheme: a browser would open a page of the wallet.
 */
export function brandAddress(written = ''): string | undefined {
  const text = written.trim();
  return parseUrl(text.startsWith('//') ? `https:${text}` : text)?.href.replace(leftByParser, encodeURIComponent);
}

/** Opens an address that a brand wrote. */
export async function openBrandLink(browser: BrowserService, written: string): Promise<void> {
  const address = brandAddress(written);
  if (!address) throw new Error('The address has no scheme');
  await browser.openBrowser(address);
}
