import { TestBed } from '@angular/core/testing';
import { ToasterService, confirmationTimeout } from '@zerlinprivate/wallet-shared-components/frame';
import { NEVER, of } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ZerlinEventService } from '../../certificates/zerlin-event.service';
import { PassportService } from '../passport.service';
import { PassportHistoryService } from './passport-history.service';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const toastMessage = vi.fn();

function historyOf(passport: object, wallet: object, $events: ReturnType<ZerlinEventService['fetchAndCacheEvents']>) {
  const withWallet = async (use: (...args: unknown[]) => unknown) => use(wallet, { certificateId: 7 });
  const cache = { fetchAndCacheEvents: () => $events, markAsNonPendingInCache: vi.fn(), refreshEvents: vi.fn() };
  TestBed.configureTestingModule({
    providers: [
      PassportHistoryService,
      { provide: PassportService, useValue: { withWallet, ...passport } },
      { provide: ToasterService, useValue: { toastMessage } },
      { provide: ZerlinEventService, useValue: cache },
    ],
  });
  return TestBed.inject(PassportHistoryService);
}

it('waits for a slow answer again at the next tap, and sends no second one', async () => {
  let confirm!: () => void;
  const acceptZerlinEvent = vi.fn(() => new Promise<void>((resolve) => (confirm = resolve)));
  const history = historyOf({ $certificateRead: NEVER }, { contracts: {}, methods: { acceptZerlinEvent } }, NEVER);

  const first = history.answerEvent('accept', 3);
  await vi.advanceTimersByTimeAsync(confirmationTimeout);
  expect(await first).toBe(false);
  expect(toastMessage).toHaveBeenCalledTimes(1);

  const second = history.answerEvent('accept', 3);
  await vi.advanceTimersByTimeAsync(0);
  confirm();
  expect(await second).toBe(true);
  expect(acceptZerlinEvent).toHaveBeenCalledTimes(1);
});

it.each([
  [true, 2],
  [false, 0],
])('counts the events that wait for an answer only for the owner (%s)', async (isOwner, count) => {
  const pendingEventsLength = () => ({ call: async () => '2' });
  const wallet = { contracts: { eventContract: { methods: { pendingEventsLength } } } };
  const passport = { $certificateRead: of(undefined), certificate: () => ({ owner: { isOwner } }) };
  const history = historyOf(passport, wallet, of({ transfer: [], zerlinEvents: [], all: [] }));
  await vi.advanceTimersByTimeAsync(0);

  expect(history.pendingEventsLength()).toBe(count);
});
