import { DefaultUrlSerializer, PRIMARY_OUTLET, UrlSegment, UrlSegmentGroup, UrlTree } from '@angular/router';
import type { Network } from '@zerlin/deployment';

/** What a link to a certificate says. */
interface CertificateLinkTarget {
  network?: Network;
  certificateId: number | string;
  passphrase?: string;
  method: string;
}

/** Stands in the route where a link has no passphrase: the router would drop an empty segment. */
const noPassphrase = 'undefined';

/** The route of the passport that a link opens. A link's values are untrusted, so each stays one URL segment. */
export function certificateRoute(
  { network = 'mainnet', certificateId, passphrase, method }: CertificateLinkTarget,
  tab: 'brand-list' | 'scan' = 'brand-list',
): string {
  const paths = ['tab', tab, 'product-detail', network, String(certificateId), passphrase || noPassphrase, method];
  const segments = paths.map((path) => new UrlSegment(path, {}));
  const root = new UrlSegmentGroup([], { [PRIMARY_OUTLET]: new UrlSegmentGroup(segments, {}) });
  return new DefaultUrlSerializer().serialize(new UrlTree(root));
}

/** Invisible signs, punctuation beyond Latin's, and the scripts from Thai on: many write no space behind a link. */
const wordsBehind = /(?=\p{P})[\u0100-\uffff]|[\u0e00-\u1dff\u2000-\u{10ffff}]/u;

/**
 * Phones take such words behind a link for a part of it, and the full stop of its sentence. Brands have passphrases such
 * as "été.24" or "cœur".
 */
export function withoutWordsBehind(passphrase: string): string {
  const [own] = passphrase.split(wordsBehind, 1);
  return /^(.*[^.])?/s.exec(own!)![0];
}

/** The passphrase in a route parameter, if the link had one. */
export function passphraseOfRoute(parameter: string | null | undefined): string | undefined {
  const passphrase = withoutWordsBehind(parameter ?? '');
  return passphrase && passphrase !== noPassphrase ? passphrase : undefined;
}
