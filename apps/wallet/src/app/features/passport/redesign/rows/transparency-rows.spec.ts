import { expect, it } from 'vitest';
import type { TransparencyItem } from '../../../certificates/product-summary/product-summary';
import { mapTransparencyItemsToListItems } from './transparency-rows';

const v1 = { transparencyType: 'v1', title: 'Steel' } as const;
const v2 = { transparencyType: 'v2', title: 'Steel' } as const;
const medias = [{ type: 'icon', url: 'icon.png' }];

it.each<[string, TransparencyItem, string | undefined]>([
  ['the kind of a document’s item', { ...v1, type: 'impact' }, 'assets/imgs/Impact.png'],
  ['its own picture', { ...v1, type: 'impact', avatar: 'own.png' }, 'own.png'],
  ['the category of a certificate’s item', { ...v2, category: 'Materials' }, 'assets/imgs/Materiaux.png'],
  ['its icon', { ...v2, category: 'Materials', medias }, 'icon.png'],
  ['an empty frame', { ...v2, category: 'Label' }, ''],
  ['nothing for an unknown category', { ...v2, category: 'materials' }, undefined],
])('a transparency row shows %s', (_, item, url) => {
  const [row] = mapTransparencyItemsToListItems([item], () => undefined);

  expect(row?.icon?.image?.url).toBe(url);
});
