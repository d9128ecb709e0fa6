import type { ProofCheckResult } from '@zerlin/zerlinjs';
import type { NftStatusItem } from '../../../core/ui/kit/claim/nft-status.component';
import type { BadgeClaim } from '../../badges/badge-claim.service';
import { isProductAuthentic, type ProductSummary } from '../../certificates/product-summary/product-summary';
import { dateFormatter } from './rows/date-formatter';

/** How the viewer stands to a product, and what they can do about it. */
export interface PassportFooter {
  status?: NftStatusItem;
  /** Shows the claim slider. */
  canClaim?: boolean;
  /** What is being checked, while its verdict is still to come. Already translated. */
  progress?: string;
  /** It could not be checked, and can be tried again. */
  canRetry?: boolean;
}

export interface FooterInput {
  product: ProductSummary;
  /** What the link asks for: "requestOwnership", "proof", … */
  method?: string;
  /** The issuer has accepted the claim, and has not transferred the certificate yet. */
  isClaimed: boolean;
  /** Set while it is not known whether the product can be claimed. */
  ownershipCheck?: 'running' | 'failed';
  /** The owner has opened a newer code than the link's. */
  isCodeReplaced?: boolean;
  /** Null if the proof could not be checked. */
  proof?: ProofCheckResult | null;
  isWeb: boolean;
  translate: (key: string, params?: object) => string;
}

/** The footer of a certificate. */
export function passportFooter(input: FooterInput): PassportFooter {
  const { product, isClaimed, isWeb } = input;
  const canClaim = product.isRequestable === true && product.isOwner === false && !isClaimed && !isWeb;
  return { canClaim, ...(input.method === 'proof' ? proofVerdict(input) : ownership(input)) };
}

export interface BadgeFooterInput {
  isOwner: boolean;
  isClaimable: boolean;
  /** What became of the page's claim link. */
  linkUse?: BadgeClaim;
  translate: (key: string) => string;
}

/** The footer of an attendance badge. */
export function badgeFooter(badge: BadgeFooterInput): PassportFooter {
  const { isOwner, isClaimable: canClaim, linkUse, translate } = badge;
  if (linkUse === 'unconfirmed') return { status: unknown(translate('CertificateInfos.claimUnconfirmed')) };
  if (isOwner) return { status: succeeded(translate('CertificateInfos.AlreadyOwner')) };
  if (linkUse === 'taken')
    return { status: failed('icon-not-owner', translate('CertificateInfos.CannotGetOwnership')) };
  return { canClaim };
}

function ownership(input: FooterInput): PassportFooter {
  const { product, method, isClaimed, isWeb, ownershipCheck, isCodeReplaced, translate } = input;
  if (product.isOwner) return { status: succeeded(translate('CertificateInfos.AlreadyOwner')) };
  if (isClaimed) return { status: succeeded(translate('CertificateInfos.AlreadyClaimed')) };
  if (ownershipCheck === 'running') return { progress: translate('CertificateInfos.checkingOwnership') };
  if (ownershipCheck === 'failed') {
    // On the web the way to the app takes the place of a status.
    return isWeb ? {} : { status: unknown(translate('CertificateInfos.ownershipNotChecked')), canRetry: true };
  }
  if (method !== 'requestOwnership' || product.isRequestable) return {};
  if (isCodeReplaced) return { status: failed('icon-not-owner', translate('CertificateInfos.codeReplaced')) };
  // The status puts the brand's name into the wallet's own words. A forger's name could ask for the recovery phrase.
  const identity = isProductAuthentic(product) ? product.identity : null;
  if (!identity?.externalContents.some(({ type }) => type === 'hostedWallet')) {
    return { status: failed('icon-not-owner', translate('CertificateInfos.CannotGetOwnership')) };
  }
  const title = translate('CertificateInfos.hostedWalletStatus.title');
  const params = { brandName: identity.brandName ?? '' };
  return {
    status: failed('icon-disconnected', title, translate('CertificateInfos.hostedWalletStatus.description', params)),
  };
}

function proofVerdict({ proof, translate }: FooterInput): PassportFooter {
  if (proof === undefined) return { progress: translate('CertificateInfos.checkingProof') };
  if (proof === null) return { status: unknown(translate('CertificateInfos.proofNotChecked')), canRetry: true };
  const code = proof.code === 'proof.token.notowner' ? 'proof.token.dontmatch' : proof.code;
  const label = translate(`CertificateInfos.${code}`);
  const date = proof.timestamp && code !== 'proof.token.tooold' ? dateFormatter(new Date(proof.timestamp)) : undefined;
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

const unknown = (label: string): NftStatusItem => ({ type: 'unknown', icon: 'icon-disconnected', label });
