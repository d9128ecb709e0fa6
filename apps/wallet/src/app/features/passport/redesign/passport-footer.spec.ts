import type { ProofCheckResult } from '@zerlin/zerlinjs';
import { describe, expect, it } from 'vitest';
import { certificateSummaryMapper, type ProductSummary } from '../../certificates/product-summary/product-summary';
import { passportFooter, type FooterInput } from './passport-footer';

const brand = (type: string, isIdentityVerified = true) =>
  ({
    brandName: 'Halden',
    externalContents: [{ type }],
    isIdentityAuthentic: true,
    isIdentityVerified,
  }) as unknown as ProductSummary['identity'];

const claimable = { isOwner: false, isRequestable: true };
const refused = { isOwner: false, isRequestable: false };

function footerOf(
  { isClaimed = false, isWeb = false, ...input }: Partial<FooterInput>,
  shown: Partial<ProductSummary>,
) {
  const product = { ...certificateSummaryMapper({ certificateId: 12 }), isContentAuthentic: true, ...shown };
  const translate = (key: string) => key.replace('CertificateInfos.', '');
  const { status, ...footer } = passportFooter({ product, isClaimed, isWeb, translate, ...input });
  return [status?.label, ...Object.entries(footer).flatMap(([name, isSet]) => (isSet ? name : []))];
}

describe('The footer of a certificate', () => {
  it.each<[string, Partial<FooterInput>, Partial<ProductSummary>, (string | undefined)[]]>([
    ['can be claimed', { method: 'requestOwnership' }, claimable, [undefined, 'canClaim']],
    ['can be claimed, without a link', {}, claimable, [undefined, 'canClaim']],
    ['is opened in the web edition', { isWeb: true }, claimable, [undefined]],
    ['is on its way', { isClaimed: true }, claimable, ['AlreadyClaimed']],
    [
      'is on its way, and its link is used up',
      { isClaimed: true, method: 'requestOwnership' },
      refused,
      ['AlreadyClaimed'],
    ],
    ['is owned', { method: 'requestOwnership' }, { isOwner: true, isRequestable: false }, ['AlreadyOwner']],
    ['is owned, and could be claimed', {}, { isOwner: true, isRequestable: true }, ['AlreadyOwner']],
    [
      'has an unknown owner, in the web edition',
      { method: 'requestOwnership', ownershipCheck: 'failed', isWeb: true },
      { isOwner: null, isRequestable: undefined },
      [undefined],
    ],
    ['belongs to somebody else', { method: 'requestOwnership' }, refused, ['CannotGetOwnership']],
    ['has a newer code', { method: 'requestOwnership', isCodeReplaced: true }, refused, ['codeReplaced']],
    ['belongs to somebody else, and nobody asks for it', { method: 'view' }, refused, [undefined]],
    ['is still being asked for', { ownershipCheck: 'running' }, refused, [undefined, 'progress']],
    [
      'has an unknown owner',
      { method: 'requestOwnership', ownershipCheck: 'failed' },
      { isOwner: null, isRequestable: true },
      ['ownershipNotChecked', 'canRetry'],
    ],
    [
      'may be in the brand’s own wallet',
      { method: 'requestOwnership' },
      { ...refused, identity: brand('hostedWallet') },
      ['hostedWalletStatus.title'],
    ],
    [
      'may be in the wallet of an unverified brand',
      { method: 'requestOwnership' },
      { ...refused, identity: brand('hostedWallet', false) },
      ['CannotGetOwnership'],
    ],
  ])('that %s', (_, input, product, footer) => {
    expect(footerOf(input, product)).toEqual(footer);
  });

  const proof = (isTrue: boolean, code: ProofCheckResult['code']) => ({ isTrue, code, message: '', timestamp: 0 });

  it.each<[string, FooterInput['proof'], (string | undefined)[]]>([
    ['is being checked', undefined, [undefined, 'progress']],
    ['could not be checked', null, ['proofNotChecked', 'canRetry']],
    ['is valid', proof(true, 'proof.token.valid'), ['proof.token.valid']],
    ['is too old', proof(false, 'proof.token.tooold'), ['proof.token.tooold']],
    ['has been replaced', proof(false, 'proof.token.replaced'), ['proof.token.replaced']],
    ['was made by somebody else', proof(false, 'proof.token.notowner'), ['proof.token.dontmatch']],
  ])('tells that a proof %s', (_, proof, footer) => {
    expect(footerOf({ method: 'proof', proof }, refused)).toEqual(footer);
  });
});
