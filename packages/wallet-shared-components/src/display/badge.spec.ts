/*
 * Checks the three badge mappers against plain replies from the badge service: the certificate
 * view, the list tile and the timeline. The fixtures share one issuer without pictures and one
 * event that starts and ends on the same day, and each case spreads its own members over them.
 */
import { expect, it } from 'vitest';
import { poapNFTToEventDisplay, poapToCertificateDetails, poapToCertificateListItem } from './badge';

const identity = { address: '0xissuer', data: { name: 'Badges' } };
const event = {
  fancy_id: 'fair',
  name: 'Fair',
  image_url: 'fair.png',
  start_date: '15-Jun-2022',
  end_date: '15-Jun-2022',
};

it('a badge shows as a valid certificate and as a tile, without placeholders for what its issuer lacks', () => {
  const badge = { poapNFT: { tokenId: 12, event: { ...event, event_url: 'https://fair.test' } }, identity };

  expect(poapToCertificateDetails(badge)).toMatchObject({
    name: 'Fair',
    brandName: 'Badges',
    pictures: ['fair.png'],
    links: [{ type: 'website', url: 'https://fair.test' }],
    brandLogoHeaderReversed: '',
    isCertificateValid: true,
    inError: false,
  });
  expect(poapToCertificateListItem(badge)).toMatchObject({
    certificateId: '12',
    cornerPicture: 'fair.png',
    imgurl: '',
  });
});

it('a reply without an event is no badge, and gets no mark', () => {
  expect(poapToCertificateDetails({ poapNFT: {}, identity })).toMatchObject({
    inError: true,
    isCertificateValid: false,
  });
  // The reply has token id 12, but without an event the whole tile is the placeholder, whose id is
  // "0".
  expect(poapToCertificateListItem({ poapNFT: { tokenId: 12 }, identity }).certificateId).toBe('0');
});

// Titles stand in the expected order, newest first. Where neither date can be read, the order of
// creation stays: start, then end.
it.each([
  ['of one day', { event }, ['Fair ends', 'Fair starts']],
  [
    'that was claimed later',
    { event, owner: '0xme', created_date: '2022-06-20 10:00:00' },
    ['ownership_transfer', 'Fair ends', 'Fair starts'],
  ],
  ['with unreadable dates', { event: { ...event, start_date: 5, end_date: 'soon' } }, ['Fair starts', 'Fair ends']],
])('the timeline of a badge %s', (_, poapNFT, titles) => {
  expect(poapNFTToEventDisplay({ poapNFT, identity }).map(({ title }) => title)).toEqual(titles);
});
