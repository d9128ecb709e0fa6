import type { ProofCheckResult } from '@zerlin/zerlinjs';
import type { NftStatusItem } from '../../../core/ui/kit/claim/nft-status.component';
import { isProductAuthentic, type ProductSummary } from '../../certificates/product-summary/product-summary';
import { dateFormatter } from './rows/date-formatter';

/** How the viewer stands to a product, and what they can do about it. */
export interface PassportFooter {
  status?: NftStatusItem;
  /** Shows the claim slider. */
  canClaim?: boolean;
  /** The verdict on a proof link is still to come. */
  isCheckingProof?: boolean;
  /** The proof could not be checked, and can be tried again. */
  canRetryProof?: boolean;
}

export interface FooterInput {
  product: ProductSummary;
  /** What the link asks for: "requestOwnership", "proof", … */
  method?: string;
  /** The issuer has accepted the claim, and has not transferred the certificate yet. */
  isClaimed: boolean;
  /** Null if the proof could not be checked. */
  proof?: ProofCheckResult | null;
  isWeb: boolean;
  translate: (key: string, params?: object) => string;
}

/** The footer of a certificate. */
export function passportFooter(input: FooterInput): PassportFooter {
  const { product, isClaimed, isWeb } = input;
  const canClaim = product.isRequestable === true && !product.isOwner && !isClaimed && !isWeb;
  return { canClaim, ...(input.method === 'proof' ? proofVerdict(input) : { status: ownership(input) }) };
}

export interface BadgeFooterInput {
  isOwner: boolean;
  isClaimable: boolean;
  /** Claimed by this wallet, and not received yet. */
  isOnItsWay: boolean;
  /** The page's link has been used, by whomever. */
  isUsedLink: boolean;
  translate: (key: string) => string;
}

/** The footer of an attendance badge. */
export function badgeFooter(badge: BadgeFooterInput): PassportFooter {
  const { isOwner, isClaimable: canClaim, isOnItsWay, isUsedLink, translate } = badge;
  if (isOnItsWay) return { status: succeeded(translate('CertificateInfos.AlreadyClaimed')) };
  if (isOwner) return { status: succeeded(translate('CertificateInfos.AlreadyOwner')) };
  if (isUsedLink) return { status: failed('icon-not-owner', translate('CertificateInfos.CannotGetOwnership')) };
  return { canClaim };
}

function ownership({ product, method, isClaimed, translate }: FooterInput): NftStatusItem | undefined {
  if (product.isOwner) return succeeded(translate('CertificateInfos.AlreadyOwner'));
  if (isClaimed) return succeeded(translate('CertificateInfos.AlreadyClaimed'));
  // While the owner is unknown, a refusal would be a guess.
  if (method !== 'requestOwnership' || product.isOwner === null || product.isRequestable !== false) return undefined;
  // The status puts the brand's name into the wallet's own words. A forger's name could ask for the recovery phrase.
  const identity = isProductAuthentic(product) ? product.identity : null;
  if (!identity?.externalContents.some(({ type }) => type === 'hostedWallet')) {
    return failed('icon-not-owner', translate('CertificateInfos.CannotGetOwnership'));
  }
  return failed(
    'icon-disconnected',
    translate('CertificateInfos.hostedWalletStatus.title'),
    translate('CertificateInfos.hostedWalletStatus.description', { brandName: identity.brandName ?? '' }),
  );
}

function proofVerdict({ proof, translate }: FooterInput): PassportFooter {
  if (proof === undefined) return { isCheckingProof: true };
  if (proof === null) {
    const status = failed('icon-disconnected', translate('CertificateInfos.proofNotChecked'));
    return { status, canRetryProof: true };
  }
  const key = proof.isTrue ? 'valid' : proof.code === 'proof.token.tooold' ? 'tooold' : 'dontmatch';
  const label = translate(`CertificateInfos.proof.token.${key}`);
  const date = proof.timestamp && key !== 'tooold' ? dateFormatter(new Date(proof.timestamp)) : undefined;
  return { status: proof.isTrue ? succeeded(label, 'icon-check', date) : failed('icon-moins', label, date) };
}

const succeeded = (label: string, icon: NftStatusItem['icon'] = 'icon-owner', message?: string): NftStatusItem => ({
  type: 'success',
  icon,
  label,
  message,
});

const failed = (icon: NftStatusItem['icon'], label: string, message?: string): NftStatusItem => ({
  type: 'error',
  icon,
  label,
  message,
});
