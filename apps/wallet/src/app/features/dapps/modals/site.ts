import type { ModalHeaderConfig } from '../../../core/ui/modal-header/modal-header.component';
import { beginningOf } from '../../../core/helpers/beginning-of';
import { isWebAddress, parseUrl } from '../../../core/helpers/parse-url';

/** The longest name or host. With more, a small phone would show what an app says of itself, not what it asks for. */
const mostLetters = 40;

/** Modifier letters look like punctuation. Hieroglyphs are pictures, and some of them blank. */
const readable = /(?![\p{Lm}\p{Script=Egyptian_Hieroglyphs}])[\p{L}\p{Nd}]/u;

/**
 * Letters with a few accents, apostrophes within a word, and punctuation. Left out is all that could end the quotation
 * marks around a name, look like our verified mark or reorder the text.
 */
const partsOfName =
  /(?![\p{Default_Ignorable_Code_Point}\u02b0-\u02ff])[\p{L}\p{N}]\p{M}{0,4}(?:['’](?=\p{L}))?|[\s!#$%&()*+,./:;=?@[\]_|~–—·•…、。・！？（）：-]/gu;

/** Names the app that is asking by its host, and in a question also by the name that it gives itself. */
export function siteLine(host: string, verified = false, ownName?: unknown): ModalHeaderConfig['subtitle'] {
  const name = appName(ownName);
  if (!host && !name) return { label: 'WalletConnect.unknownApp', verified: false };
  return { label: endOf(host), verified, verbatim: true, name };
}

/** Empty unless the app gave an address that a site can have. Some leave out "https://". */
export function siteHost(address: string): string {
  const url = parseUrl(address.includes(':') ? address : `https://${address}`);
  const host = isWebAddress(url) ? url.hostname.replace(/\.$/, '') : '';
  return /^[\w.-]+$/.test(host) && readable.test(host) ? host : '';
}

/** Empty unless the site gave a picture's web address. */
export function siteLogo(address: unknown): string {
  const url = typeof address === 'string' ? parseUrl(address) : undefined;
  return isWebAddress(url) ? url.href : '';
}

function appName(given: unknown): string {
  const parts = (typeof given === 'string' && given.match(partsOfName)) || [];
  const whole = parts.join('').replace(/\s+/g, ' ').trim();
  const name = beginningOf(whole, mostLetters);
  if (!readable.test(name)) return '';
  return name === whole ? name : `${name}…`;
}

/** The end of a host tells whose it is. The word joiner keeps the ellipsis in its line. */
const endOf = (host: string): string => (host.length > mostLetters ? `…\u2060${host.slice(-mostLetters)}` : host);
