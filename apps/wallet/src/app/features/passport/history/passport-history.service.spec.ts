/*
 * Checks how the history of a certificate answers its events, and when it reads them again. The
 * service runs for real on a stub wallet whose chain is the variable `events`: a test opens the
 * history, changes the variable as if something had happened elsewhere, and then answers, returns
 * to the app or lets time pass. The clock is fake, so waits for a confirmation or another read
 * pass at once.
 */
import { TestBed } from '@angular/core/testing';
import type { ProtocolEventSummary } from '@zerlin/zerlinjs';
import { confirmationTimeout } from '@zerlinprivate/wallet-shared-components/confirmation';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { Subject, of } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { AppResume } from '../../../core/native/app-resume';
import { UnreachableError } from '../../../core/platform/failures';
import { PassportService } from '../passport.service';
import { PassportHistoryService } from './passport-history.service';

type Event = Pick<ProtocolEventSummary, 'zerlinEventId' | 'pending'> & { content?: { data: { title: string } } };

/**
 * The three states in which the chain can have the one event: waiting, accepted with the same id,
 * or gone from the list, which means refused.
 */
const pending: Event[] = [{ zerlinEventId: '3', pending: true }];
const accepted: Event[] = [{ zerlinEventId: '3', pending: false }];
const refused: Event[] = [];

/** What the chain knows. Undefined while it can't be read. */
let events: Event[] | undefined;
/** With what the events are read: a passphrase, or the wallet's own key. */
const readWith = vi.fn((_passphrase?: string): Promise<unknown> => Promise.resolve());
/**
 * Resolves by default, which stands for a confirmed answer. It does not change `events`, so the
 * chain seems to lag behind unless a test moves it on.
 */
const acceptZerlinEvent = vi.fn((_id: number): Promise<unknown> => Promise.resolve());
const told = vi.fn();
const $resume = new Subject<void>();

async function openHistory({ isOwner = true } = {}): Promise<PassportHistoryService> {
  // While the chain can't be read, `events` is undefined and the count rejects, whereas
  // `getCertificate` still resolves, but without events. The service meets both kinds of failure.
  const pendingEventsLength = () => ({ call: async () => events!.filter((event) => event.pending).length });
  const getCertificate = async (_id: number, passphrase?: string) => {
    // The events are looked up after this wait, not before. A test that holds the read back can
    // therefore still change what it will bring.
    await readWith(passphrase);
    // Cloned, since the lists are shared by the tests and a change made to the result would carry
    // over.
    return { events: events && { transfer: [], zerlinEvents: structuredClone(events), all: [] } };
  };
  const wallet = {
    configuration: { networkName: 'mainnet' },
    contracts: { eventContract: { methods: { pendingEventsLength } } },
    methods: { acceptZerlinEvent, getCertificate },
  };
  // The certificate counts as read and the page as visible from the start, so the service begins
  // to read as soon as it is made.
  const passport = {
    $certificateRead: of(undefined),
    $isOnScreen: of(true),
    certificate: () => ({ owner: { isOwner } }),
    withWallet: async (use: (...args: unknown[]) => unknown) =>
      use(wallet, { certificateId: 7, passphrase: 'the passphrase' }),
  };
  TestBed.configureTestingModule({
    providers: [
      PassportHistoryService,
      { provide: AppResume, useValue: { $resume } },
      { provide: PassportService, useValue: passport },
      {
        provide: ToasterService,
        useValue: { toastMessage: told, alert: ({ message }: { message: string }) => told(message) },
      },
    ],
  });
  const history = TestBed.inject(PassportHistoryService);
  // Lets the first read finish, so that a test starts with a history that has its events.
  await vi.advanceTimersByTimeAsync(0);
  return history;
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  vi.spyOn(console, 'warn').mockReturnValue();
  events = pending;
});
afterEach(() => void vi.useRealTimers());

/**
 * Three ways for the sending to go wrong. The last one never settles, and just the timeout can end
 * the wait for it.
 */
const refusal = () => Promise.reject(new Error('refused'));
const outage = () => Promise.reject(new UnreachableError());
const silence = () => new Promise(() => undefined);

// The last column is what the user is told, undefined meaning success. A refusal by the node is no
// failure if the event turns out accepted, and silence is success too in that case. Silence with
// the event still waiting is reported as unconfirmed, not as an error.
it.each([
  ['the node refuses it', refusal, pending, 'Error.GenericMessage'],
  ['the node refuses it and goes down', refusal, undefined, 'Error.GenericMessage'],
  ['the phone is offline', outage, undefined, 'Generic.checkConnection'],
  ['it has been refused on another phone', refusal, refused, 'Error.GenericMessage'],
  ['it has been accepted on another phone', refusal, accepted, undefined],
  ['the chain takes long', silence, pending, 'CertificateEvents.unconfirmed'],
  ['the chain takes long and goes down', silence, undefined, 'CertificateEvents.unconfirmed'],
  ['the receipt does not come', silence, accepted, undefined],
])('an event is accepted if the chain says so, when %s', async (_, send, onChain, message) => {
  acceptZerlinEvent.mockImplementationOnce(send);
  const history = await openHistory();
  // Changed after the history was opened, so the service still holds the waiting event and has to
  // ask the chain again to learn the outcome.
  events = onChain;
  // Not awaited yet: the silent cases end only when the clock is moved.
  const answered = history.answerEvent('accept', '3');
  await vi.advanceTimersByTimeAsync(confirmationTimeout);

  expect(await answered).toBe(!message);
  expect(told.mock.calls).toEqual(message ? [[message]] : []);
});

// The first tap gives up after the timeout and answers false, but its transaction stays open. The
// second tap takes up the same one, so the late confirmation makes it true with one sending in
// total.
it('a slow answer is waited for again at the next tap, and not sent twice', async () => {
  let confirm!: () => void;
  acceptZerlinEvent.mockReturnValueOnce(new Promise<void>((resolve) => (confirm = resolve)));
  const history = await openHistory();

  const first = history.answerEvent('accept', '3');
  await vi.advanceTimersByTimeAsync(confirmationTimeout);
  expect(await first).toBe(false);

  const second = history.answerEvent('accept', '3');
  await vi.advanceTimersByTimeAsync(0);
  confirm();
  expect(await second).toBe(true);
  expect(acceptZerlinEvent).toHaveBeenCalledTimes(1);
});

it('an answer stands on the next visit, though the node is behind it', async () => {
  const history = await openHistory();
  // The chain still says that the event waits, although the answer was confirmed. The wallet's own
  // knowledge has to win, or the user would be asked again.
  expect([await history.answerEvent('accept', '3'), events]).toEqual([true, pending]);
  await vi.advanceTimersByTimeAsync(0);
  expect(history.pendingEventsLength()).toBe(0);

  // A second instance stands for the next visit. It finds the answer, so this can't be kept in a
  // field of the first.
  const next = TestBed.runInInjectionContext(() => new PassportHistoryService());
  await vi.advanceTimersByTimeAsync(0);
  expect([next.answerTo('3')?.answer, next.pendingEventsLength()]).toEqual(['accept', 0]);
});

// Nothing was sent from here, so the answer is inferred from the chain: an event that no longer
// waits was accepted, one that has vanished was refused.
it.each([
  [accepted, 'accept'],
  [refused, 'refuse'],
])('an event that was answered on another phone has its answer when the user returns (%j)', async (onChain, answer) => {
  const history = await openHistory();
  expect([history.answerTo('3'), history.pendingEventsLength()]).toEqual([undefined, 1]);

  events = onChain;
  $resume.next();
  await vi.advanceTimersByTimeAsync(0);
  expect([history.answerTo('3'), history.pendingEventsLength()]).toEqual([{ answer, isConfirmed: true }, 0]);
});

/**
 * The same event, now with its content. An event without content is one that could not be read,
 * and its title is undefined.
 */
const mended = [{ ...pending[0]!, content: { data: { title: 'Repaired' } } }];
const titlesIn = (history: PassportHistoryService) =>
  history.latest()?.zerlinEvents.map(({ content }) => content?.data?.['title']);

it.each([
  ['the history opens', (history: PassportHistoryService) => history.getEvents()],
  ['the user returns', async () => $resume.next()],
  [
    'a read that the phone’s sleep has cut off fails after the return',
    async () => {
      events = pending;
      // The read on return still finds no content, which appears 2 seconds later. The service has
      // to try again by itself within the following 3 seconds, as no other signal comes.
      $resume.next();
      await vi.advanceTimersByTimeAsync(2000);
      events = mended;
      await vi.advanceTimersByTimeAsync(3000);
    },
  ],
])('an event that could not be read is read again when %s', async (_, act) => {
  const history = await openHistory();
  expect(titlesIn(history)).toEqual([undefined]);

  events = mended;
  await act(history);
  await vi.advanceTimersByTimeAsync(0);
  expect(titlesIn(history)).toEqual(['Repaired']);
});

it('what is known shows within seconds while an event is still being read again', async () => {
  const history = await openHistory();
  let answer!: () => void;
  // Holds back just the next read. `getEvents` must not wait for it without end: within 5 seconds
  // it gives the event as known, still without a title.
  readWith.mockReturnValueOnce(new Promise<void>((resolve) => (answer = resolve)));
  const shown = history.getEvents();
  await vi.advanceTimersByTimeAsync(5000);
  expect((await shown).zerlinEvents).toHaveLength(1);

  // The held read now goes on and brings the title, which reaches `latest` without another call.
  events = mended;
  answer();
  await vi.advanceTimersByTimeAsync(0);
  expect(titlesIn(history)).toEqual(['Repaired']);
});

it.each([
  ['an owner reads with the wallet’s own key', true, undefined],
  ['anybody else with the passphrase of the link', false, 'the passphrase'],
])('%s', async (_, isOwner, passphrase) => {
  await openHistory({ isOwner });
  // The link's passphrase is at hand in both cases, yet the owner's read must not use it. The
  // comparison also shows that opening the history reads once.
  expect(readWith.mock.calls).toEqual([[passphrase]]);
});

it('nobody but the owner is told how many events wait for an answer', async () => {
  // One event does wait on the chain, so the zero comes from not being the owner and not from an
  // empty list.
  const history = await openHistory({ isOwner: false });
  expect(history.pendingEventsLength()).toBe(0);
});
