import type { IdentitySummary, IssuerSummary } from '@zerlin/zerlinjs';

/** A certificate, an event or a message, as the SDK has checked it. A part that could not be read is absent. */
export interface Checked {
  content?: { isAuthentic: boolean; isUnchecked?: boolean; data?: unknown };
  issuer?: Pick<IssuerSummary, 'isIdentityAuthentic' | 'isIdentityVerified'> & { identity?: IssuerChecks };
}

type IssuerChecks = Pick<IssuerSummary['identity'], 'isUnchecked' | 'isApprovalUnchecked'>;

/** Undefined stands for "not known", which is no "no". */
export interface AuthenticityMarks {
  /** The content is what the issuer recorded on the chain. */
  isCertificateAuthentic?: boolean;
  /** The protocol has approved the issuer. */
  isBrandVerified?: boolean;
  /** The issuer's name and logos are what it recorded on the chain. */
  isBrandAuthentic?: boolean;
}

/**
 * Only `genuine` earns a mark, and opens what is reserved to genuine brands. Only `notGenuine` earns a warning. An
 * `unknown` product is said to be unchecked, and checked again.
 */
export type Authenticity = 'genuine' | 'notGenuine' | 'unknown';

/** The translation key of each verdict. */
export const authenticityTexts: Readonly<Record<Authenticity, string>> = {
  genuine: 'CertificateInfos.view.authentic',
  notGenuine: 'CertificateInfos.view.notVerified',
  unknown: 'CertificateInfos.view.notChecked',
};

/** Why an author's words can't be taken as a genuine brand's. */
export interface Doubt {
  verdict: Exclude<Authenticity, 'genuine'>;
  /** A translation key. */
  text: string;
}

export const doubtOf = (verdict: Authenticity): Doubt | undefined =>
  verdict === 'genuine' ? undefined : { verdict, text: authenticityTexts[verdict] };

export const authenticityMarks = ({ content, issuer }: Checked = {}): AuthenticityMarks => ({
  isCertificateAuthentic: answer(content?.isAuthentic, content?.isUnchecked || !content?.data),
  isBrandVerified: answer(issuer?.isIdentityVerified, issuer?.identity?.isApprovalUnchecked),
  isBrandAuthentic: answer(issuer?.isIdentityAuthentic, issuer?.identity?.isUnchecked),
});

const answer = (holds?: boolean, isUnchecked?: boolean): boolean | undefined =>
  !holds && isUnchecked ? undefined : holds;

/** The one verdict. A check that fails decides, also while another is not known. */
export function authenticityOf(certificate?: Checked): Authenticity {
  return verdictOn(authenticityMarks(certificate));
}

export function verdictOn({
  isCertificateAuthentic,
  isBrandVerified,
  isBrandAuthentic,
}: AuthenticityMarks): Authenticity {
  const answers = [isCertificateAuthentic, isBrandVerified, isBrandAuthentic];
  if (answers.includes(false)) return 'notGenuine';
  return answers.includes(undefined) ? 'unknown' : 'genuine';
}

/** The verdict on a brand alone, for what is reserved to genuine ones. */
export const brandAuthenticityOf = (identity?: Omit<IdentitySummary, 'address'>): Authenticity =>
  verdictOn({
    isCertificateAuthentic: true,
    isBrandVerified: answer(identity?.isApproved, identity?.isApprovalUnchecked),
    isBrandAuthentic: answer(identity?.isAuthentic, identity?.isUnchecked),
  });

export const isCertificateValid = (certificate?: Checked): boolean => authenticityOf(certificate) === 'genuine';

/** The translation keys that say what is wrong where a check fails. */
export const authenticityFailures: Readonly<Record<keyof AuthenticityMarks, string>> = {
  isCertificateAuthentic: 'ProductVerifiedDetails.contentAltered',
  isBrandVerified: 'ProductVerifiedDetails.brandNotApproved',
  isBrandAuthentic: 'ProductVerifiedDetails.identityAltered',
};

/**
 * The translation keys that name the three checks. A forger's own documents match their imprints too, so they are
 * ticked as "unaltered", never as "authentic".
 */
export function authenticityLabels(marks: AuthenticityMarks): Record<keyof AuthenticityMarks, string> {
  const isContentOnlyUnaltered = marks.isCertificateAuthentic && verdictOn(marks) !== 'genuine';
  const isIdentityOnlyUnaltered = marks.isBrandAuthentic && !marks.isBrandVerified;
  return {
    isCertificateAuthentic: `ProductVerifiedDetails.${isContentOnlyUnaltered ? 'contentUnaltered' : 'authentic_certificate'}`,
    isBrandVerified: 'ProductVerifiedDetails.verified_brand',
    isBrandAuthentic: `ProductVerifiedDetails.${isIdentityOnlyUnaltered ? 'identityUnaltered' : 'authentic_brand'}`,
  };
}
