import type {
  CertificateEventsSummary,
  ProtocolEventSummary,
  TransferEventSummary,
  ZerlinTokenId,
} from '@zerlin/zerlinjs';
import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import { authenticityOf, brandAuthenticityOf } from './authenticity';
import { brandImageLogo, brandName } from './brand';
import { doubtfulProseOf, lineOf, linksOf, mediasOf, proseOf, type ExternalContent, type Media } from './entries';
import { Mapper } from './mapper';

export type CertificateHistory = Pick<CertificateEventsSummary, 'transfer' | 'zerlinEvents'>;
export type HistoryEvent = TransferEventSummary | ProtocolEventSummary;

/** One item of a timeline. */
export interface EventDisplay {
  id?: string | number;
  /** `ownershipTransfer` for a transfer. */
  title?: string;
  subtitle?: string;
  /** The kind of event, such as "repair". */
  type?: string;
  date?: Date;
  /** The URL of the party's square logo, if the party is a genuine brand. */
  avatar?: string;
  /** The party's name, if the party is a genuine brand. */
  partyName?: string;
  /** The owner has neither accepted nor refused it yet. */
  pending?: boolean;
  /** The detail is unfolded. */
  viewdetail?: boolean;
  /** The address of the party: the issuer of an event, the receiver of a transfer. */
  publicKey?: string;
  detail?: {
    imgurl?: string;
    title?: string;
    description?: string;
    /** HTML that a transparency document has about its item. */
    htmlPage?: string;
  };
  warning?: EventContent['warning'];
}

/** The title that marks a transfer. The timeline replaces it by a sentence. */
export const ownershipTransfer = 'ownership_transfer';

export const isTransfer = (event: HistoryEvent): event is TransferEventSummary =>
  'event' in event && event.event === 'Transfer';

interface ShownHistory {
  issuerAddress?: string;
  isOwner: boolean;
  /** The product is not genuine. */
  isForged: boolean;
}

/**
 * What a certificate's history shows, newest first: the issuers' events (pending ones to the owner only) and the
 * transfers since the certificate left its issuer. While the issuer is unknown, these are all transfers.
 */
export function selectHistoryEvents(
  events: Partial<CertificateHistory> | undefined,
  { issuerAddress, isOwner, isForged }: ShownHistory,
): HistoryEvent[] {
  const { transfer = [], zerlinEvents = [] } = events ?? {};
  const toIssuer = transfer.findIndex(({ returnValues }) => isSameAddress(String(returnValues['_to']), issuerAddress));
  const transfers = toIssuer < 0 && issuerAddress ? [] : transfer.slice(toIssuer + 1);
  const recorded = zerlinEvents.filter(({ content, pending }) => content && (isOwner || !pending));
  // The sort is stable: at equal times, an issuer's event stays before a transfer.
  return [...recorded, ...(isForged ? transfers.map(withoutName) : transfers)].sort(sortEventsDescending);
}

/** A forger can send a product to a genuine brand and take it back, so that the brand would seem to have owned it. */
const withoutName = (transfer: TransferEventSummary): TransferEventSummary => ({
  ...transfer,
  identity: { address: transfer.identity.address, isAuthentic: false, isApproved: false },
});

/** Its content or its issuer could not be read or checked, which another read may mend. */
export const isUnread = (event: ProtocolEventSummary): boolean =>
  !event.content?.data || authenticityOf(event) === 'unknown';

/** The same events. What could not be read of them is taken from another read, if that has more. */
export const completedBy = (
  others: readonly ProtocolEventSummary[],
  events: readonly ProtocolEventSummary[],
): ProtocolEventSummary[] =>
  events.map((event) => {
    const other = isUnread(event) && others.find(({ zerlinEventId: id }) => String(id) === String(event.zerlinEventId));
    if (!other || (event.content?.data && isUnread(other))) return event;
    return { ...event, content: other.content, issuer: other.issuer };
  });

export type Answer = 'accept' | 'refuse';

/** The owner's answer to an event that was pending, as a later read of the events tells it. */
export function answerIn({ zerlinEvents }: Pick<CertificateEventsSummary, 'zerlinEvents'>, id: ZerlinTokenId) {
  const event = zerlinEvents.find(({ zerlinEventId }) => String(zerlinEventId) === String(id));
  if (event?.pending) return undefined;
  return event ? 'accept' : 'refuse'; // the chain forgets a refused one
}

/** What an issuer tells about an event. */
interface EventContent {
  title?: string;
  description?: string;
  /** The kind of event, such as "repair". */
  type?: string;
  medias: Media[];
  externalContents: ExternalContent[];
  /** Why it can't be taken as the issuer's word. */
  warning?: 'unreadable' | 'notChecked' | 'notAuthentic';
}

/**
 * Anybody can record an event on any certificate. One that carries a warning shows no pictures, as these can freeze the
 * page, and plays and links to nothing.
 */
export function eventContent(event: ProtocolEventSummary): EventContent {
  const content = event.content?.data;
  const warning = warningFor(event);
  return {
    title: lineOf(content?.['title']),
    description: (warning ? doubtfulProseOf : proseOf)(content?.['description']),
    type: lineOf(content?.['eventType']),
    medias: warning ? [] : mediasOf(content?.medias),
    externalContents: warning ? [] : linksOf(content?.externalContents),
    warning,
  };
}

const sortEventsDescending = (left: HistoryEvent, right: HistoryEvent): number =>
  (right.timestamp ?? 0) - (left.timestamp ?? 0);

export const eventDisplayMapper = (event: HistoryEvent): EventDisplay => new EventDisplayMapper().map(event);

class EventDisplayMapper extends Mapper<EventDisplay, [HistoryEvent]> {
  protected readonly placeholder = {};

  protected mapperImplementation(event: HistoryEvent): EventDisplay {
    const party = isTransfer(event) ? event.identity : event.issuer?.identity;
    const fields = isTransfer(event) ? transferFields(event) : recordedFields(event);
    // Anybody can publish an identity with a brand's name and logo, and these must not stand beside a forged text.
    const brand = brandAuthenticityOf(party) === 'genuine' && fields.warning !== 'notAuthentic' ? party : undefined;
    return {
      date: event.timestamp === undefined ? undefined : new Date(event.timestamp * 1000),
      avatar: brandImageLogo(brand, ['brandLogoSquare']),
      partyName: brandName(brand),
      publicKey: party?.address,
      ...fields,
    };
  }
}

const transferFields = ({ id }: TransferEventSummary): EventDisplay => ({ id, title: ownershipTransfer, detail: {} });

function recordedFields(event: ProtocolEventSummary): EventDisplay {
  const { title: ownTitle, description, type, medias, warning } = eventContent(event);
  // With the marker as its title, an issuer's event would pass for a change of owner.
  const title = ownTitle === ownershipTransfer ? undefined : ownTitle;
  return {
    id: event.zerlinEventId,
    title,
    subtitle: description,
    type,
    pending: event.pending,
    viewdetail: event.pending,
    detail: { imgurl: medias[0]?.url, title, description },
    warning,
  };
}

function warningFor(event: ProtocolEventSummary): EventContent['warning'] {
  if (!event.content?.data) return 'unreadable';
  const warnings = { genuine: undefined, notGenuine: 'notAuthentic', unknown: 'notChecked' } as const;
  return warnings[authenticityOf(event)];
}
