import { isWebAddress, parseUrl } from '../helpers/parse-url';
import type { BrowserService } from './browser.service';

/** Characters that iOS 16 refuses and the URL parser leaves in some places, and a "%" that begins no escape. */
const leftByParser = /[ "<>\\^`{|}]|%(?![\da-f]{2})/gi;

const escaped = (address: string): string => address.replace(leftByParser, encodeURIComponent);

/**
 * An address that a brand wrote, in the form that all phones take: iOS 16 refuses accents and blanks, Android "Https://".
 * Undefined if it has no scheme, as a browser would open a page of the wallet, and for a mistyped web address.
 */
export function brandAddress(written = ''): string | undefined {
  const text = written
    .trim()
    .replace(/^\/\//, 'https://')
    // The parser would take the number for a host. But iPhones know "sms://open?addresses=…", for several receivers.
    .replace(/^(tel|sms|mailto):\/+(?!\/|open\?)/i, '$1:');
  const url = parseUrl(text) ?? parseUrl(escaped(text)); // only a website's name can't hold a blank
  const isMistyped = isWebAddress(url) && url.hostname.includes('%'); // Chromium escapes a blank there
  return url && !isMistyped ? escaped(url.href) : undefined;
}

/** Opens an address that a brand wrote. */
export async function openBrandLink(browser: BrowserService, written: string): Promise<void> {
  const address = brandAddress(written);
  if (!address) throw new Error('The address has no scheme, or is mistyped');
  await browser.openBrowser(address);
}
