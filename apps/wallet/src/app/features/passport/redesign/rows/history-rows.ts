import type { TranslateService } from '@ngx-translate/core';
import type { ProtocolEventSummary, TransferEventSummary } from '@zerlin/zerlinjs';
import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import {
  eventDisplayMapper,
  isTransfer,
  selectHistoryEvents,
  type CertificateHistory,
  type EventDisplay,
} from '@zerlinprivate/wallet-shared-components/display';
import type { IconConfig } from '../../../../core/ui/kit/icon.component';
import type { ListItemConfig } from '../../../../core/ui/kit/list/list-item.component';
import type { BadgeSummary } from '../../../badges/badge-summary';
import { authenticityOfProduct, type ProductSummary } from '../../../certificates/product-summary/product-summary';
import { dateFormatter } from './date-formatter';
import { titleCase } from './title-case';

export interface HistoryRow extends ListItemConfig {
  /** An issuer's event, which has details. */
  event?: ProtocolEventSummary;
  /** Why the event can't be taken as the issuer's word. */
  warning?: EventDisplay['warning'];
}

type Translate = Pick<TranslateService, 'instant'>;

/** A certificate's history, newest first. `address` is the wallet's. */
export function historyRows(
  events: CertificateHistory,
  product: ProductSummary,
  address: string,
  translate: Translate,
): HistoryRow[] {
  const shown = selectHistoryEvents(events, {
    issuerAddress: product.identity?.address,
    isOwner: product.isOwner === true,
    isForged: authenticityOfProduct(product) === 'notGenuine',
  });
  const transfers = shown.filter(isTransfer);
  const others = shown.filter((event): event is ProtocolEventSummary => !isTransfer(event));
  const rows = [
    ...transfers.map((event) => ({ event, row: transferRow(event, address, translate) })),
    ...others.map((event) => ({ event, row: eventRow(event, translate) })),
  ];
  // The rows show no seconds. Within a minute, a transfer stays above an event.
  const minuteOf = ({ event }: (typeof rows)[number]): number => Math.floor((event.timestamp ?? 0) / 60);
  return rows.sort((left, right) => minuteOf(right) - minuteOf(left)).map(({ row }) => row);
}

function transferRow(event: TransferEventSummary, address: string, translate: Translate): HistoryRow {
  const display = eventDisplayMapper(event);
  const isOwn = isSameAddress(event.identity.address, address);
  return {
    ...commonFields(display),
    title: text(translate, 'CertificateEvents.receivedBy'),
    highlightText: isOwn ? text(translate, 'CertificateEvents.you') : nameOf(display, translate),
    actionIcon: 'none',
  };
}

function eventRow(event: ProtocolEventSummary, translate: Translate): HistoryRow {
  const display = eventDisplayMapper(event);
  return {
    ...commonFields(display),
    title: display.title || titleOfType(display.type, translate),
    highlightText: display.title ? '' : nameOf(display, translate),
    actionIcon: 'link',
    badge: { enableBadge: event.pending },
    event,
    warning: display.warning,
  };
}

const nameOf = ({ partyName }: EventDisplay, translate: Translate): string =>
  partyName ?? text(translate, 'CertificateEvents.someoneElse');

/** Such as "Repair By". The issuer's name follows it. */
function titleOfType(type: string | undefined, translate: Translate): string {
  const key = `History.${type}`;
  const title: unknown = type && translate.instant(key);
  return typeof title === 'string' && title && title !== key ? titleCase(title) : text(translate, 'History.eventBy');
}

/** The days on which the badge's event began and ended. */
export const poapEventsMapper = ({ identity, startDate, endDate }: BadgeSummary, translate: Translate): HistoryRow[] =>
  [
    { title: 'History.poapStart', date: startDate },
    { title: 'History.poapEnd', date: endDate },
  ].map(({ title, date }) => ({
    ...commonFields({ date, avatar: identity?.brandLogoSquare, publicKey: identity?.address }),
    title: text(translate, title),
    actionIcon: 'none',
  }));

/** The party's logo, or an identicon of its address, and the date. */
const commonFields = ({ avatar, publicKey, date }: EventDisplay): HistoryRow => ({
  icon: avatar ? logo(avatar) : undefined,
  jazzIcon: avatar ? undefined : { isEnabled: true, data: publicKey },
  subtitle: date && dateFormatter(date),
});

const logo = (url: string): IconConfig => ({
  width: '48px',
  height: '48px',
  backgroundColor: 'transparent',
  image: { url, width: '48px', height: '48px', borderRadius: '24px' },
});

const text = (translate: Translate, key: string): string => translate.instant(key) as string;
