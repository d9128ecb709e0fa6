interface FooterInput {
  productDisplay: { isRequestable?: boolean; isOwner?: boolean; fallbackClaim?: { title?: string } };
  isPWA: boolean;
  /** What the link asks for: "requestOwnership", "proof", … */
  method?: string;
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
export function footerDisplay({ productDisplay, isPWA, method }: FooterInput): FooterDisplayResult {
  const { isRequestable, isOwner, fallbackClaim } = productDisplay;
  if (method === 'proof') return { ...noFooter, proofFooter: true };

  if (isPWA) {
    if (isRequestable) return callToAction('CertificateInfos.nftClaimButton');
    return callToAction(fallbackClaim ? fallbackClaim.title : 'CertificateInfos.GetApp');
  }
  if (!isOwner && isRequestable) return { ...noFooter, swipe: true };
  if (!isOwner && fallbackClaim) return callToAction(fallbackClaim.title);
  return { ...noFooter, requestableFooter: true };
}

function callToAction(CTAButtonLabel?: string): FooterDisplayResult {
  return { ...noFooter, CTAButtonLabel, linkButtonLabel: 'CertificateInfos.nonZerlinWallet' };
}
