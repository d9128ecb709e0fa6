import type { IconConfig } from '../../../../core/ui/kit/icon.component';
import type { ListItemConfig } from '../../../../core/ui/kit/list/list-item.component';
import type { TransparencyItem } from '../../../certificates/product-summary/product-summary';

/** The names that documents (v1) and certificates (v2) give to a kind of statement. An empty frame has no picture. */
const categoryPictures = new Map([
  ['material', 'assets/imgs/Materiaux.png'],
  ['Materials', 'assets/imgs/Materiaux.png'],
  ['assembly', 'assets/imgs/Manufacture.png'],
  ['Assembly', 'assets/imgs/Manufacture.png'],
  ['impact', 'assets/imgs/Impact.png'],
  ['Environment', 'assets/imgs/Impact.png'],
  ['Label', ''],
]);

export const mapTransparencyItemsToListItems = (
  items: readonly TransparencyItem[],
  openDetails: (item: TransparencyItem, icon?: IconConfig) => unknown,
): ListItemConfig[] =>
  items.map((item) => {
    const icon = iconOf(pictureOf(item));
    return {
      icon,
      title: item.title,
      subtitle: item.subtitle,
      actionIcon: 'link',
      action: () => openDetails(item, icon),
    };
  });

const pictureOf = (item: TransparencyItem): string | undefined =>
  item.transparencyType === 'v1'
    ? item.avatar || categoryPictures.get(item.type ?? '')
    : item.medias?.find(({ type }) => type === 'icon')?.url || categoryPictures.get(item.category ?? '');

const iconOf = (url?: string): IconConfig | undefined =>
  url === undefined
    ? undefined
    : {
        width: '40px',
        height: '40px',
        backgroundColor: 'transparent',
        border: '1px solid var(--color-rim)',
        borderRadius: '35px',
        image: { url, width: '40px', height: '40px' },
      };
