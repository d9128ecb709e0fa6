interface FooterInput {
  productDisplay: { isRequestable?: boolean; isOwner?: boolean; fallbackClaim?: { title?: string } };
  isPWA: boolean;
  /** What the link asks for: "requestOwnership", "proof", … */
  method?: string;
  /** This wallet may own the certificate, or will soon: it has claimed it, or the owner could not be read. */
  mayBeOwner?: boolean;
}

export interface FooterDisplayResult {
  /** A translation key, or the title of the brand's fallback claim. */
  CTAButtonLabel?: string;
  linkButtonLabel?: string;
  /** The verdict on a proof link. */
  proofFooter: boolean;
  /** The claim slider. */
  swipe: boolean;
  /** The line that says whether this wallet owns the certificate. */
  requestableFooter: boolean;
}

const noFooter: FooterDisplayResult = { proofFooter: false, swipe: false, requestableFooter: false };

/** Chooses the one footer of the passport. */
export function footerDisplay({ productDisplay, isPWA, method, mayBeOwner }: FooterInput): FooterDisplayResult {
  const { isRequestable, isOwner, fallbackClaim } = productDisplay;
  if (method === 'proof') return { ...noFooter, proofFooter: true };

  if (isPWA) {
    if (isRequestable) return callToAction('CertificateInfos.nftClaimButton');
    return callToAction(fallbackClaim ? fallbackClaim.title : 'CertificateInfos.GetApp');
  }
  if (isOwner || mayBeOwner) return { ...noFooter, requestableFooter: true };
  if (isRequestable) return { ...noFooter, swipe: true };
  return fallbackClaim ? callToAction(fallbackClaim.title) : { ...noFooter, requestableFooter: true };
}

const callToAction = (title?: string): FooterDisplayResult => ({
  ...noFooter,
  CTAButtonLabel: title?.trim() ? title : 'CertificateInfos.nftClaimButton',
  linkButtonLabel: 'CertificateInfos.nonZerlinWallet',
});
