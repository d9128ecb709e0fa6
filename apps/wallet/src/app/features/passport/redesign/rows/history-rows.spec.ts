import type { CertificateEventsSummary, ProtocolEventSummary, TransferEventSummary } from '@zerlin/zerlinjs';
import { afterEach, expect, it } from 'vitest';
import { poapCertificateSummaryMapper } from '../../../badges/badge-summary';
import { certificateSummaryMapper } from '../../../certificates/product-summary/product-summary';
import { dateFormatter } from './date-formatter';
import { historyRows, poapEventsMapper } from './history-rows';

const texts: Record<string, string> = {
  'CertificateEvents.receivedBy': 'Received by',
  'CertificateEvents.you': 'you',
  'CertificateEvents.someoneElse': 'someone',
  'History.repair': 'Repair by',
  'History.eventBy': 'Event by',
};
const translate = { instant: (key: string) => texts[key] ?? key } as Parameters<typeof historyRows>[3];

afterEach(() => (document.documentElement.lang = 'en'));

const logo = { type: 'brandLogoSquare', url: 'logo.png' };
const identityOf = (address: string, checks: object = { isAuthentic: true, isApproved: true }) => ({
  address,
  data: { name: 'IWC', pictures: [logo] },
  ...checks,
});

const transfer = (to: string, timestamp: number, identity: object = { address: to }) =>
  ({ event: 'Transfer', returnValues: { _to: to }, timestamp, identity }) as unknown as TransferEventSummary;

const event = (data: object | undefined, more: object = {}) =>
  ({
    timestamp: 1000,
    pending: false,
    content: { data, isAuthentic: true },
    issuer: { identity: identityOf('0xBrand'), isIdentityAuthentic: true, isIdentityVerified: true },
    ...more,
  }) as unknown as ProtocolEventSummary;

const rowsOf = (
  transfers: TransferEventSummary[],
  events: ProtocolEventSummary[] = [],
  isOwner = true,
  isIdentityVerified?: boolean,
) => {
  const product = certificateSummaryMapper({
    certificateId: '7',
    issuer: { identity: identityOf('0xBRAND'), isIdentityVerified },
    owner: { isOwner },
  } as Parameters<typeof certificateSummaryMapper>[0]);
  const history = { transfer: transfers, zerlinEvents: events } as CertificateEventsSummary;
  return historyRows(history, product, '0xME', translate);
};
const lineOf = ({ title = '', highlightText = '' }): string => `${title} ${highlightText}`.trim();

it('the transfers since the product left its brand, newest first', () => {
  const rows = rowsOf([transfer('0xbrand', 1), transfer('0xshop', 2000, identityOf('0xshop')), transfer('0xme', 3000)]);

  expect(rows.map(lineOf)).toEqual(['Received by you', 'Received by IWC']);
  expect(rows[1]?.icon?.image?.url).toBe('logo.png');
  expect(rows[0]).toMatchObject({ icon: undefined, jazzIcon: { isEnabled: true, data: '0xme' } });
});

it('a receiver who only claims to be a brand gets neither its name nor its logo', () => {
  const forger = identityOf('0xforger', { isAuthentic: true, isApproved: false });
  const [row] = rowsOf([transfer('0xbrand', 1), transfer('0xforger', 2, forger)]);

  expect(row).toMatchObject({ highlightText: 'someone', icon: undefined, jazzIcon: { data: '0xforger' } });
});

it('a brand to which a forger has sent a product gets no name in its history', () => {
  const [row] = rowsOf([transfer('0xbrand', 1), transfer('0xshop', 2, identityOf('0xshop'))], [], true, false);

  expect(row).toMatchObject({ highlightText: 'someone', icon: undefined, jazzIcon: { data: '0xshop' } });
});

it.each([
  ['its own title', { title: 'Polished', eventType: 'repair' }, 'Polished'],
  ['the kind and the issuer, whose name keeps its letters', { eventType: 'repair' }, 'Repair By IWC'],
  ['the issuer for an unknown kind', { eventType: 'dance' }, 'Event by IWC'],
  ['the issuer for a title that marks a change of owner', { title: 'ownership_transfer' }, 'Event by IWC'],
  ['the issuer for members of a wrong type', { title: {}, eventType: 5 }, 'Event by IWC'],
])('an event shows %s, however often it is mapped', (_, data, line) => {
  const repair = event(Object.freeze(data));

  expect(rowsOf([], [repair]).map(lineOf)).toEqual([line]);
  expect(rowsOf([], [repair])).toMatchObject([{ event: repair, warning: undefined }]);
});

it.each([
  ['is authentic', event({}), undefined],
  ['was altered', event({}, { content: { data: {}, isAuthentic: false } }), 'notAuthentic'],
  ['can’t be read', event(undefined), 'unreadable'],
])('an event that %s', (_, protocolEvent, warning) => {
  expect(rowsOf([], [protocolEvent])[0]?.warning).toBe(warning);
});

it.each([
  ['altered', { content: { data: { eventType: 'repair' }, isAuthentic: false } }],
  ['recorded by a forger', { issuer: { identity: identityOf('0xBrand', {}), isIdentityAuthentic: true } }],
])('an event that was %s has neither the name nor the logo of a brand', (_, parts) => {
  const [row] = rowsOf([], [event({ eventType: 'repair' }, parts)]);

  expect(row).toMatchObject({ title: 'Repair By', highlightText: 'someone', icon: undefined });
});

it('a pending event is for the owner only, who sees a dot', () => {
  const pending = event({}, { pending: true });

  expect(rowsOf([], [pending])).toMatchObject([{ badge: { enableBadge: true } }]);
  expect(rowsOf([], [pending], false)).toEqual([]);
});

it('within the same minute a transfer stays above an event', () => {
  const rows = rowsOf(
    [transfer('0xbrand', 1), transfer('0xme', 6001)],
    [event({ title: 'Sold' }, { timestamp: 6059 })],
  );

  expect(rows.map(lineOf)).toEqual(['Received by you', 'Sold']);
});

it.each([
  [new Date(2023, 2, 5, 16, 7, 59), 'en-US', 'March 5, 2023 4:07 PM'],
  [new Date(2023, 11, 31, 0, 0), 'en-US', 'December 31, 2023 12:00 AM'],
  [new Date(2023, 2, 5, 16, 7), 'de', '5. März 2023 16:07'],
])('%s is written in %s: %s', (date, language, text) => {
  document.documentElement.lang = language;
  expect(dateFormatter(date)).toBe(text);
});

it('a badge has a start and an end, if its service gives dates', () => {
  const poapNft = { tokenId: 1, event: { start_date: '15-Jun-2022', end_date: 'soon' } };
  const rows = poapEventsMapper(poapCertificateSummaryMapper({ poapNft, identity: {} }), translate);

  expect(rows).toMatchObject([
    { title: 'History.poapStart', subtitle: 'June 15, 2022 12:00 AM' },
    { title: 'History.poapEnd', subtitle: undefined },
  ]);
});
