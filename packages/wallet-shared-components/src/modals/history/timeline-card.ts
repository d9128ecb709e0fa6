import dayjs from 'dayjs';
import localizedFormat from 'dayjs/plugin/localizedFormat';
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

/** Writes a date like the footer of a proof. If dayjs lacks the language, the browser's own form has to do. */
function dateAndTime(date: Date, locale = dayjs.locale()): string {
  dayjs.extend(localizedFormat);
  // A name that dayjs doesn't have could change the language of the whole page.
  const loaded = [locale.toLowerCase(), locale.split('-')[0]!].find((name) => name in dayjs.Ls);
  if (loaded) return dayjs(date).locale(loaded).format('LLL');
  return date.toLocaleString(locale, { dateStyle: 'long', timeStyle: 'short' });
}

/** What the timeline derives from an item, for the wallet with the given address and in the given language. */
export function timelineCard(item: TimelineItem, address: string | undefined, locale: string | undefined) {
  // Not `isSameAddress`: in a list without an address, an item without one is the wallet's own.
  const isOwn = item.publicKey?.toLowerCase() === address?.toLowerCase();
  const transferText = isOwn ? 'CertificateEvents.receivedByYou' : 'CertificateEvents.receivedBySomeone';
  return {
    item,
    isOwn,
    titleKey: item.title === ownershipTransfer ? transferText : undefined,
    date: item.date?.getTime() ? dateAndTime(item.date, locale) : '',
    categoryImage: getCategoryImage(item),
    hasDetail: hasDetail(item),
  };
}
