import type { CertificateSummary } from '@zerlin/zerlinjs';
import { brandAuthenticityOf } from '@zerlinprivate/wallet-shared-components/display';

/** The certificate as it is known after another read. A part that could not be read this time keeps its last value. */
export function withKnownParts(known: CertificateSummary | undefined, read: CertificateSummary): CertificateSummary {
  if (!known) return read;
  // A brand that has lost its approval is not genuine any more, even if nothing else of it could be read.
  const isIssuerKnown = brandAuthenticityOf(read.issuer?.identity) !== 'unknown' || !isRead(known.issuer?.identity);
  return {
    ...known,
    ...read,
    content: isRead(read.content) || !isRead(known.content) ? (read.content ?? known.content) : known.content,
    issuer: isIssuerKnown ? (read.issuer ?? known.issuer) : known.issuer,
    owner: read.owner ?? known.owner,
    isRequestable: read.isRequestable ?? known.isRequestable,
  };
}

const isRead = (part?: { data?: unknown; isUnchecked?: boolean }): boolean => !!part?.data && !part.isUnchecked;
