import type { IssuerSummary } from '@zerlin/zerlinjs';

/** A certificate, an event or a message, as the SDK has checked it. */
export interface Checked {
  content?: { isAuthentic: boolean };
  issuer?: Pick<IssuerSummary, 'isIdentityAuthentic' | 'isIdentityVerified'>;
}

export interface AuthenticityMarks {
  /** The content is what the issuer recorded on the chain. */
  isCertificateAuthentic: boolean;
  /** The protocol has approved the issuer. */
  isBrandVerified: boolean;
  /** The issuer's name and logos are what it recorded on the chain. */
  isBrandAuthentic: boolean;
}

/** A check that was not made counts as failed. */
export const authenticityMarks = (certificate?: Checked): AuthenticityMarks => ({
  isCertificateAuthentic: certificate?.content?.isAuthentic === true,
  isBrandVerified: certificate?.issuer?.isIdentityVerified === true,
  isBrandAuthentic: certificate?.issuer?.isIdentityAuthentic === true,
});

/** The one verdict on authenticity: all three marks hold. */
export const isCertificateValid = (certificate?: Checked): boolean => allHold(authenticityMarks(certificate));

export const allHold = (marks: AuthenticityMarks): boolean => Object.values(marks).every(Boolean);

/**
 * The translation keys that name the three checks. A forger's own documents match their imprints too, so they are
 * ticked as "unaltered", never as "authentic".
 */
export function authenticityLabels(marks: AuthenticityMarks): Record<keyof AuthenticityMarks, string> {
  const isContentOnlyUnaltered = marks.isCertificateAuthentic && !allHold(marks);
  const isIdentityOnlyUnaltered = marks.isBrandAuthentic && !marks.isBrandVerified;
  return {
    isCertificateAuthentic: `ProductVerifiedDetails.${isContentOnlyUnaltered ? 'contentUnaltered' : 'authentic_certificate'}`,
    isBrandVerified: 'ProductVerifiedDetails.verified_brand',
    isBrandAuthentic: `ProductVerifiedDetails.${isIdentityOnlyUnaltered ? 'identityUnaltered' : 'authentic_brand'}`,
  };
}
