import type { Network } from '@zerlin/deployment';
import type { CertificateSummary } from '@zerlin/zerlinjs';

/** An owned or a pending certificate. Its issuer's marks of authenticity are unchecked: never show them. */
export type HeldCertificate = CertificateSummary & {
  network: Network;
  /** Only a pending certificate has it. */
  addedToPendingAt?: string;
  /** No brand can keep the promise any more, so it counts as not verified. */
  isRefuted?: boolean;
};

/** By checksummed issuer address, or the empty text for pending certificates that name no issuer. */
export type CertificatesGroupedByIssuer = Record<string, HeldCertificate[]>;

export interface IssuerCertificateList {
  /** Owned ones in the indexing API's order, then pending ones. */
  certificates: HeldCertificate[];
  totalIssuers: number;
}

/** The route segment for pending certificates that name no issuer. */
export const unknownIssuer = 'unknown';

/** An id is unique on its own network only. */
export const keyOf = ({ network, certificateId }: Pick<HeldCertificate, 'network' | 'certificateId'>) =>
  `${network}/${certificateId}` as const;

export const isPending = (certificate: HeldCertificate): boolean => 'addedToPendingAt' in certificate;

/**
 * Whether only a shared link says that the wallet will get it. Anybody can make one, and name any brand. What a deferred
 * claim awaits has been checked before.
 */
export const isOnlyPromised = (certificate: HeldCertificate): boolean =>
  isPending(certificate) && !certificate.content?.isAuthentic;
