import type { CertificateSummary, ZerlinWallet } from '@zerlin/zerlinjs';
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
const wallet = { methods } as unknown as ZerlinWallet;
const certificateOf = (data?: object) =>
  ({ certificateId, issuer: { identity: { data } } }) as unknown as CertificateSummary;

it('writes links on the brand’s own host, when they are asked for', async () => {
  const domain = (url: string) => ({ type: 'deepLinkDomain', url });
  const certificate = certificateOf({
    externalContents: [{ type: 'label', url: 'x' }, domain('links.brand.example'), domain('other.example')],
  });

  const createLink = createCertificateProofLink(wallet, certificate);
  expect(methods.createCertificateProofLink).not.toHaveBeenCalled();
  await createLink();
  await createCertificateRequestOwnershipLink(wallet, certificateOf(), 'sesame')();

  expect(methods.createCertificateProofLink).toHaveBeenCalledWith(certificateId, undefined, 'links.brand.example');
  expect(methods.createCertificateRequestOwnershipLink).toHaveBeenCalledWith(certificateId, 'sesame', undefined);
});

it('passes on the very certificate', async () => {
  await transferCertificate(wallet, certificateOf(), '0xAb')();
  expect(methods.transfer).toHaveBeenCalledWith(certificateId, '0xAb');
});
