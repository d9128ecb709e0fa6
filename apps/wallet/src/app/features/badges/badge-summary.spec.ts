import { expect, it } from 'vitest';
import { isProductAuthentic } from '../certificates/product-summary/product-summary';
import { getMediaCarouselItemFromPoapCertificate, poapCertificateSummaryMapper } from './badge-summary';

const identity = { address: '0xissuer', data: { name: 'Badges' } };
const event = { name: 'Fair', image_url: 'fair.png', event_url: 'https://fair.test', start_date: '15-Jun-2022' };

it('a badge is shown like a product, and never as authentic', () => {
  const summary = poapCertificateSummaryMapper({ poapNft: { tokenId: 12, claimed: true, event }, identity });

  expect(summary).toMatchObject({
    id: '12',
    name: 'Fair',
    isRequestable: false,
    externalContents: [{ type: 'website', url: 'https://fair.test' }],
    identity: { brandName: 'Badges', socialMedias: [] },
    startDate: new Date(2022, 5, 15),
    endDate: undefined,
  });
  expect(isProductAuthentic(summary)).toBe(false);
  expect(getMediaCarouselItemFromPoapCertificate(summary)).toEqual([{ type: 'picture', url: 'fair.png', order: 0 }]);
});

it('a badge whose event tells nothing shows its number', () => {
  const summary = poapCertificateSummaryMapper({ poapNft: { tokenId: 12, event: { end_date: 'soon' } }, identity });

  expect(summary).toMatchObject({ name: '#12', medias: [], externalContents: [], endDate: undefined });
});
