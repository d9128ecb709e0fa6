import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import type { ProtocolEventSummary, TransferEventSummary } from '@zerlin/zerlinjs';
import { expect, it, vi } from 'vitest';
import { mockIdentity } from '../../display/samples';
import { ProductInfoHistoryComponent } from './product-info-history.component';

const [brand, me, stranger] = ['0xB0', '0xAa', '0xC0'];
const logo = { pictures: [{ type: 'brandLogoSquare', url: 'logo.png' }] };
const issuer = { ...mockIdentity, identity: { ...mockIdentity.identity, address: brand, data: logo } };
const year = 365.25 * 24 * 3600;
const month = year / 12;

const transfer = (address: string, timestamp: number): TransferEventSummary => ({
  event: 'Transfer',
  id: `log ${timestamp}`,
  returnValues: { _to: address },
  identity: { address, isAuthentic: false, isApproved: false },
  blockNumber: 1,
  transactionHash: '0x',
  timestamp,
});

const event = (title: string, timestamp: number, parts?: Partial<ProtocolEventSummary>): ProtocolEventSummary => ({
  certificateId: 7,
  zerlinEventId: title,
  content: { isAuthentic: true, data: { title, description: `About ${title}` } },
  pending: false,
  issuer,
  timestamp,
  ...parts,
});

async function open(history: (TransferEventSummary | ProtocolEventSummary)[], inputs: object = {}) {
  TestBed.configureTestingModule({ providers: [provideTranslateService({ lang: 'en-US' })] });
  const modal = TestBed.createComponent(ProductInfoHistoryComponent);
  const allInputs = {
    events: {
      transfer: history.filter((entry) => 'event' in entry),
      zerlinEvents: history.filter((entry) => !('event' in entry)),
    },
    certificateDisplay: { isOwner: true },
    identityBase: { address: brand },
    address: me.toLowerCase(),
    logScreen: () => undefined,
    ...inputs,
  };
  for (const [name, value] of Object.entries(allInputs)) modal.componentRef.setInput(name, value);
  await modal.whenStable();

  const all = (selector: string) => [...(modal.nativeElement as HTMLElement).querySelectorAll<HTMLElement>(selector)];
  return {
    all,
    modal,
    texts: (selector: string) => all(selector).map(({ textContent }) => textContent.trim()),
    async tap(selector: string, index = 0) {
      all(selector)[index]!.click();
      await modal.whenStable();
    },
  };
}

const [refuse, accept] = ['.answers :first-child', '.answers :last-child'];
const [toMe, toSomeone] = ['CertificateEvents.receivedByYou', 'CertificateEvents.receivedBySomeone'];

it.each([
  ['starts after the issuer got it', [stranger, brand, stranger, me], [toMe, toSomeone]],
  ['keeps a later return to the issuer', [brand, me, brand], [toSomeone, toMe]],
  ['has no transfers if none reached the issuer', [stranger, me], []],
])('the history %s', async (_, receivers, titles) => {
  const { texts } = await open(receivers.map((receiver, index) => transfer(receiver, index + 1)));

  expect(texts('.title')).toEqual(titles);
  expect(texts('.empty')).toEqual(titles.length ? [] : ['CertificateEvents.noHistory']);
});

it('a history that could not be read is not called empty', async () => {
  const { texts } = await open([], { events: undefined });

  expect(texts('.empty')).toEqual(['CertificateInfos.view.notLoaded']);
});

it('no history is hidden because the issuer could not be read', async () => {
  const { texts } = await open([transfer(brand, 1), transfer(me, 2)], { identityBase: undefined });

  expect(texts('.title')).toEqual([toMe, toSomeone]);
});

it.each([
  [true, ['Offer', 'Sale', toMe, 'Made'], ['CertificateEvents.ownerSince July 1980']],
  [false, ['Sale', toMe, 'Made'], []],
])('newest first; pending events and "owner since" only if isOwner (%s)', async (isOwner, titles, since) => {
  const sale = 10.54 * year;
  const history = [transfer(brand, 1), transfer(me, sale), event('Made', 2), event('Sale', sale)];
  const { texts } = await open([...history, event('Offer', sale + 1, { pending: true })], {
    certificateDisplay: { isOwner },
  });

  expect(texts('.title')).toEqual(titles);
  expect(texts('lib-modal-header + p')).toEqual(since);
});

it.each([
  ['a transfer that the history still lacks', [brand, stranger], []],
  ['a return', [brand, me, stranger, me], ['CertificateEvents.ownerSince April 1970']],
])('"owner since" is the day on which this owner got it, also after %s', async (_, receivers, since) => {
  const { texts } = await open(receivers.map((receiver, index) => transfer(receiver, (index + 0.5) * month)));

  expect(texts('lib-modal-header + p')).toEqual(since);
});

const unread = {
  isIdentityAuthentic: false,
  isIdentityVerified: false,
  identity: { address: brand, isAuthentic: false, isUnchecked: true, isApproved: false, isApprovalUnchecked: true },
};
const impostor = { ...issuer, isIdentityVerified: false, identity: { ...issuer.identity, isApproved: false } };

const photo = { isAuthentic: true, data: { title: {}, medias: [{ mediaType: 'picture', url: 'repair.jpg' }] } };

it.each<[string, Partial<ProtocolEventSummary>, string[], number, number]>([
  ['a genuine event', {}, [], 1, 1],
  ['altered content', { content: { ...photo, isAuthentic: false } }, ['CertificateEvents.notAuthentic'], 0, 0],
  ['an unapproved issuer with a brand’s logo', { issuer: impostor }, ['CertificateEvents.notAuthentic'], 0, 0],
  ['an unread issuer', { issuer: unread }, ['CertificateEvents.notChecked'], 0, 0],
  ['content that could not be read', { content: { isAuthentic: false } }, ['CertificateEvents.unreadable'], 1, 0],
])('the warning, the logo and the pictures of %s', async (_, parts, warnings, logos, pictures) => {
  const { all, texts } = await open([event('Repair', 1, { content: photo, pending: true, ...parts })]);

  expect(texts('.warning')).toEqual(warnings);
  expect(all('.avatar img')).toHaveLength(logos);
  expect(all('.detail img')).toHaveLength(pictures);
});

it.each([
  ['genuine', { isCertificateValid: true, isUnchecked: false }, 1],
  ['unchecked', { isCertificateValid: false, isUnchecked: true }, 1],
  ['forged', { isCertificateValid: false, isUnchecked: false }, 0],
])('a brand that has received a product that is %s', async (_, verdict, logos) => {
  const toBrand = { ...transfer(stranger, 2), identity: { ...issuer.identity, address: stranger } };
  const { all } = await open([transfer(brand, 1), toBrand], { certificateDisplay: { isOwner: true, ...verdict } });

  expect(all('.title')).toHaveLength(1);
  expect(all('.avatar img')).toHaveLength(logos);
});

it('the texts of a stranger’s event are too short to freeze the page', async () => {
  const data = { eventType: 'W'.repeat(9000), description: 'W'.repeat(9000) };
  const { texts } = await open([event('Repair', 1, { content: { isAuthentic: false, data }, pending: true })]);

  expect(texts('.type, .detail p').map(({ length }) => length)).toEqual([1000, 5001]);
});

it('an event can’t pass for a change of owner by its title', async () => {
  const { texts } = await open([event('ownership_transfer', 1)]);

  expect(texts('.title')).toEqual(['']);
});

it('a tap unfolds an event’s detail, and another folds it', async () => {
  const { texts, tap } = await open([event('Repair', 1)]);

  await tap('.row');
  expect(texts('.detail')).toEqual(['About Repair']);
  await tap('.row');
  expect(texts('.detail')).toEqual([]);
});

it.each([
  ['accept', accept, 'onAcceptEvent', ['Offer', 'Sale']],
  ['refuse', refuse, 'onDeclineEvent', ['Sale']],
] as const)(
  'an event stays pending until the chain confirms the answer "%s"',
  async (answer, button, handler, titles) => {
    let settle: () => void = () => undefined;
    const send = vi.fn(() => new Promise<void>((resolve) => (settle = resolve)));
    const answers = signal<Record<string, string>>({});
    const history = [event('Offer', 2, { pending: true }), event('Sale', 1, { pending: true })];
    const { all, texts, tap } = await open(history, {
      [handler]: send,
      confirmedAnswer: (id: string) => answers()[id],
    });

    await tap(button);
    await tap(button);
    expect(send.mock.calls).toEqual([[['Offer', 0]]]);

    settle();
    await vi.waitFor(async () => {
      await tap(button);
      expect(send).toHaveBeenCalledTimes(2);
    });
    expect(texts('.title')).toEqual(['Offer', 'Sale']);

    answers.set({ Offer: answer });
    await vi.waitFor(() => expect(all('.answers')).toHaveLength(1));
    expect(texts('.title')).toEqual(titles);
  },
);

it.each<[string, () => unknown, number]>([
  ['gives nothing', () => undefined, 0],
  ['gives a promise that it keeps', async () => true, 0],
  ['gives false', () => false, 1],
  ['gives a promise of false', async () => false, 1],
  ['throws', () => JSON.parse('refused'), 1],
  ['gives a promise that it breaks', () => Promise.reject(new Error('refused')), 1],
])('without `confirmedAnswer`, the buttons to answer an event after a handler that %s', async (_, handler, buttons) => {
  const { all, modal } = await open([event('Offer', 1, { pending: true })], { onAcceptEvent: handler });

  await modal.componentInstance['send']('accept', ['Offer', 0]).catch(() => undefined);
  await modal.whenStable();
  expect(all('.title')).toHaveLength(1);
  expect(all('.answers')).toHaveLength(buttons);
});

it('an event that a plain function has refused leaves the history', async () => {
  const onDeclineEvent = vi.fn();
  const { texts, tap } = await open([event('Offer', 2, { pending: true }), event('Sale', 1)], { onDeclineEvent });

  await tap(refuse);
  await vi.waitFor(() => expect(texts('.title')).toEqual(['Sale']));
  expect(onDeclineEvent).toHaveBeenCalledExactlyOnceWith(['Offer', 0]);
});

it('ready-made items keep their order, and an invalid date is left out', async () => {
  const displayEvents = [
    { title: 'Old', date: new Date(2020, 0, 15) },
    { title: 'New', date: new Date(NaN) },
  ];
  const { texts } = await open([transfer(me, 1)], { displayEvents });

  expect(texts('.title')).toEqual(['Old', 'New']);
  expect(texts('.date')).toEqual(['January 15, 2020 12:00 AM']);
  expect(texts('lib-modal-header + p')).toEqual([]);
});
