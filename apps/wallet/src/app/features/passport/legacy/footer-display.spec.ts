import { expect, it } from 'vitest';
import { footerDisplay } from './footer-display';

const fallbackClaim = { title: 'Ask the boutique' };
const everything = { isRequestable: true, isOwner: true, fallbackClaim };
const noFooter = { proofFooter: false, swipe: false, requestableFooter: false };
const getOwnership = 'CertificateInfos.nftClaimButton';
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
  ['a fallback claim without a title', undefined, false, { fallbackClaim: {} }, button(getOwnership)],
  ['a fallback claim with a blank title on the web', '', true, { fallbackClaim: { title: ' ' } }, button(getOwnership)],
  ["somebody else's certificate", undefined, false, {}, { requestableFooter: true }],
])('chooses the footer for %s', (_what, method, isPWA, productDisplay, footer) => {
  expect(footerDisplay({ productDisplay, isPWA, method })).toEqual({ ...noFooter, ...footer });
});

it.each([
  [undefined, false, { requestableFooter: true }],
  [undefined, true, button('Ask the boutique')],
  ['proof', false, { proofFooter: true }],
])('goes by an owner who is still unknown in the app, but not for a proof (%s) or on the web (%s)', (...row) => {
  const [method, isPWA, footer] = row;
  const input = { productDisplay: { fallbackClaim }, isPWA, method, mayBeOwner: true };
  expect(footerDisplay(input)).toEqual({ ...noFooter, ...footer });
});
