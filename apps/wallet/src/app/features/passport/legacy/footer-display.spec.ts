import { expect, it } from 'vitest';
import { footerDisplay } from './footer-display';

const fallbackClaim = { title: 'Ask the boutique' };
const everything = { isRequestable: true, isOwner: true, fallbackClaim };
const button = (CTAButtonLabel: string) => ({ CTAButtonLabel, linkButtonLabel: 'CertificateInfos.nonZerlinWallet' });

it.each([
  ['a proof link on the web', 'proof', true, everything, { proofFooter: true }],
  ['a proof link in the app', 'proof', false, everything, { proofFooter: true }],
  ['a claimable certificate on the web', undefined, true, everything, button('CertificateInfos.nftClaimButton')],
  ['a fallback claim on the web', undefined, true, { isOwner: true, fallbackClaim }, button('Ask the boutique')],
  ['any other certificate on the web', undefined, true, { isOwner: true }, button('CertificateInfos.GetApp')],
  ['the owner', 'requestOwnership', false, everything, { requestableFooter: true }],
  ['a claimable certificate', 'requestOwnership', false, { isRequestable: true, fallbackClaim }, { swipe: true }],
  ['a fallback claim', 'requestOwnership', false, { fallbackClaim }, button('Ask the boutique')],
  ["somebody else's certificate", undefined, false, {}, { requestableFooter: true }],
])('chooses the footer for %s', (_what, method, isPWA, productDisplay, footer) => {
  expect(footerDisplay({ productDisplay, isPWA, method })).toEqual({
    proofFooter: false,
    swipe: false,
    requestableFooter: false,
    ...footer,
  });
});
