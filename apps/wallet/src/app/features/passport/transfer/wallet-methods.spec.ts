import type { CertificateSummary, IdentitySummary, ZerlinWallet } from '@zerlin/zerlinjs';
import { expect, it, vi } from 'vitest';
import {
  createCertificateProofLink,
  createCertificateRequestOwnershipLink,
  transferCertificate,
} from './wallet-methods';

const certificateId = String(2n ** 70n + 1n); // too large for a number
const methods = {
  createCertificateProofLink: vi.fn(),
  createCertificateRequestOwnershipLink: vi.fn(),
  transfer: vi.fn(),
};
const networks: Record<string, string> = { 'links.polygon.example': 'polygon' };
const walletOn = (networkName: string) =>
  ({
    configuration: { networkName },
    methods,
    utils: { findChainFromHostname: (host: string) => networks[host] },
  }) as unknown as ZerlinWallet;
const certificateOf = (domain?: string, checks: Partial<IdentitySummary> = {}) => {
  const externalContents = ['label', 'deepLinkDomain', 'deepLinkDomain'].map((type, index) => ({
    type,
    url: index === 1 ? domain : 'other.example',
  }));
  const data = domain === undefined ? undefined : { externalContents };
  const issuer = { identity: { data, isAuthentic: true, isApproved: true, ...checks } };
  return { certificateId, issuer } as unknown as CertificateSummary;
};

it.each([
  ['the brand’s own host', 'mainnet', certificateOf('links.example'), 'links.example'],
  ['the brand’s own host of that network', 'polygon', certificateOf('links.polygon.example'), 'links.polygon.example'],
  ['the network’s host, as the brand’s is taken for mainnet', 'polygon', certificateOf('links.example'), undefined],
  [
    'the network’s host, as the identity is altered',
    'mainnet',
    certificateOf('links.example', { isAuthentic: false }),
    undefined,
  ],
  [
    'the network’s host, as the brand is not approved',
    'mainnet',
    certificateOf('links.example', { isApproved: false }),
    undefined,
  ],
  ['the network’s host, as the brand’s is no address', 'mainnet', certificateOf('https://'), undefined],
  ['the network’s host, as the brand has none', 'mainnet', certificateOf(), undefined],
])('writes links on %s', async (_, network, certificate, host) => {
  await createCertificateProofLink(walletOn(network), certificate)();
  await createCertificateRequestOwnershipLink(walletOn(network), certificate, 'sesame')();

  expect(methods.createCertificateProofLink).toHaveBeenLastCalledWith(certificateId, undefined, host);
  expect(methods.createCertificateRequestOwnershipLink).toHaveBeenLastCalledWith(certificateId, 'sesame', host);
});

it('passes on the very certificate', async () => {
  await transferCertificate(walletOn('mainnet'), certificateOf(), '0xAb')();
  expect(methods.transfer).toHaveBeenCalledWith(certificateId, '0xAb');
});
