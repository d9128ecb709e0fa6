import type { CertificateSummary, ZerlinWallet } from '@zerlin/zerlinjs';
import { expect, it, vi } from 'vitest';
import { createCertificateProofLink, createCertificateRequestOwnershipLink } from './wallet-methods';

const certificateOf = (data?: object) =>
  ({ certificateId: '12', issuer: { identity: { data } } }) as unknown as CertificateSummary;
const domain = (url: string, type = 'deepLinkDomain') => ({ url, type });

it.each([
  ['the brand’s own host', { externalContents: [domain('a', 'website'), domain('b'), domain('c')] }, 'b'],
  ['the network’s host', { externalContents: [domain('a', 'website')] }, undefined],
  ['the network’s host when the brand is unknown', undefined, undefined],
])('links to a certificate open on %s', async (_, data, host) => {
  const write = vi.fn(async () => ({}));
  const wallet = {
    methods: { createCertificateProofLink: write, createCertificateRequestOwnershipLink: write },
  } as unknown as ZerlinWallet;

  const prove = createCertificateProofLink(wallet, certificateOf(data));
  const handOver = createCertificateRequestOwnershipLink(wallet, certificateOf(data), 'sesame');
  expect(write).not.toHaveBeenCalled();
  await prove();
  await handOver();

  expect(write.mock.calls).toEqual([
    [12, undefined, host],
    [12, 'sesame', host],
  ]);
});
