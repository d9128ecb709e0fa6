import { expect, it, vi } from 'vitest';
import type { ExternalContentService, NftLinkInfo } from '../../../brand-links/external-content.service';
import { mapExternalContentsToLinksListItems, mapSocialMediasToListItems } from './link-rows';

const linkTo = (type: string) => ({ type, title: type, url: `https://brand.test/${type}` });
const untitled = { type: 'website', url: `https://brand.test/${'a'.repeat(9000)}` };
const links = ['website', 'transparency', 'external', 'system', 'proofLinkAction', 'mivexLink'].map(linkTo);

it.each([
  [true, ['proofLinkAction', 'mivexLink']],
  [false, []],
])('the links of a product that can be claimed: %s', (claimable, disabled) => {
  const onLinkClick = vi.fn();
  const rows = mapExternalContentsToLinksListItems(
    [...links, { type: 'website', title: 'Nowhere' }, untitled],
    { claimable } as NftLinkInfo,
    { onLinkClick } as unknown as ExternalContentService,
  );
  rows[0]?.action?.();

  const beginning = untitled.url.slice(0, 1000); // all of it could take the page seconds to lay out
  expect(rows.map(({ title }) => title)).toEqual(['website', 'system', 'proofLinkAction', 'mivexLink', beginning]);
  expect(rows.filter((row) => row.disabled).map(({ title }) => title)).toEqual(disabled);
  expect(onLinkClick).toHaveBeenCalledWith(linkTo('website'), { claimable });
});

it.each([
  ['twitter', 'halden', 'https://twitter.com/halden', 'Twitter', 'icon-twitter'],
  ['youtube', 'halden', 'https://www.youtube.com/@halden', 'Youtube', 'icon-youtube'],
  ['instagram', 'https://halden.test/us', 'https://halden.test/us', 'Instagram', 'icon-instagram'],
  ['facebook', '$&', 'https://www.facebook.com/$&', 'Facebook', 'icon-facebook'],
  ['campfire', 'halden', 'halden', 'Campfire', 'icon-link'],
])('an account of the type %s with the value %s opens %s', (type, value, url, title, name) => {
  const openBrowser = vi.fn();
  const [row] = mapSocialMediasToListItems([{ type, value }, { type }], openBrowser);
  row?.action?.();

  expect(row).toMatchObject({ title, icon: { name } });
  expect(openBrowser).toHaveBeenCalledWith(url);
});
