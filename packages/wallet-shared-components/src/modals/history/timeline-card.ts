import { firstOfType, mediasOf, type TransparencyItem } from '../../display/entries';
import { ownershipTransfer, type EventDisplay } from '../../display/event-display';

/** An event of the history, a transparency item or one point of a certification label. */
export type TimelineItem = EventDisplay & Pick<TransparencyItem, 'category' | 'medias' | 'description'>;

const categoryImages = new Map([
  ['material', 'assets/imgs/Materiaux.png'],
  ['assembly', 'assets/imgs/Manufacture.png'],
  ['impact', 'assets/imgs/Impact.png'],
]);

const getCategoryImage = ({ medias, category = '' }: TimelineItem): string =>
  firstOfType(mediasOf(medias), ['icon'])?.url ?? categoryImages.get(category) ?? '';

export const hasDetail = ({ detail, description }: TimelineItem): boolean =>
  Boolean(detail?.description || detail?.imgurl || detail?.htmlPage || description);

/** What the timeline derives from an item, for the wallet with the given address and in the given language. */
export function timelineCard(item: TimelineItem, address: string | undefined, locale: string | undefined) {
  const isOwn = item.publicKey?.toLowerCase() === address?.toLowerCase();
  const transferText = isOwn ? 'CertificateEvents.receivedByYou' : 'CertificateEvents.receivedBySomeone';
  return {
    item,
    isOwn,
    titleKey: item.title === ownershipTransfer ? transferText : undefined,
    date: item.date?.getTime() ? item.date.toLocaleString(locale, { dateStyle: 'long', timeStyle: 'short' }) : '',
    categoryImage: getCategoryImage(item),
    hasDetail: hasDetail(item),
  };
}
