import type { ModalHeaderConfig } from '../../../core/ui/modal-header/modal-header.component';
import { beginningOf } from '../../../core/helpers/beginning-of';
import { isWebAddress, parseUrl } from '../../../core/helpers/parse-url';

/** The longest name that a host can have. */
const longestName = 253;

/** Modifier letters look like punctuation. Hieroglyphs are pictures, and some of them blank. */
const readable = /(?![\p{Lm}\p{Script=Egyptian_Hieroglyphs}])[\p{L}\p{Nd}]/u;

/** Names the site that is asking. Its name is its own claim: nothing in it may look like our verified mark. */
export function siteLine(name: unknown, verified = false): ModalHeaderConfig['subtitle'] {
  const label = siteName(name);
  return label ? { label, verified, verbatim: true } : { label: 'WalletConnect.unknownApp', verified: false };
}

/** The first of these names that has a letter or a digit. Without a name, a site's words could pass for the wallet's. */
export function siteName(...names: unknown[]): string {
  return names.map(withoutSymbols).find((name) => readable.test(name)) ?? '';
}

export function siteHost(address: string): string {
  const url = parseUrl(address);
  return isWebAddress(url) ? url.hostname : '';
}

/** Empty unless the site gave a picture's web address. */
export function siteLogo(address: unknown): string {
  const url = typeof address === 'string' ? parseUrl(address) : undefined;
  return isWebAddress(url) ? url.href : '';
}

function withoutSymbols(given: unknown): string {
  if (typeof given !== 'string') return '';
  const name = given
    .replace(/[\p{So}√]/gu, '')
    .replace(/\s+/gu, ' ')
    .replace(/[\p{C}\p{Default_Ignorable_Code_Point}]/gu, '')
    .replace(/(\p{M}{4})\p{M}+/gu, '$1') // piled up, they would cover the title
    .trim();
  return name.length > longestName ? `${beginningOf(name, longestName)}…` : name;
}
