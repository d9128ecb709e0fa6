import { TestBed } from '@angular/core/testing';
import { ToasterService, confirmationTimeout } from '@zerlinprivate/wallet-shared-components/frame';
import { NEVER } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ZerlinEventService } from '../../certificates/zerlin-event.service';
import { PassportService } from '../passport.service';
import { PassportHistoryService } from './passport-history.service';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('waits for a slow answer again at the next tap, and sends no second one', async () => {
  let confirm!: () => void;
  const acceptZerlinEvent = vi.fn(() => new Promise<void>((resolve) => (confirm = resolve)));
  const wallet = { contracts: {}, methods: { acceptZerlinEvent } };
  const toastMessage = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      PassportHistoryService,
      {
        provide: PassportService,
        useValue: {
          $certificateRead: NEVER,
          withWallet: async (use: (...args: unknown[]) => unknown) => use(wallet, { certificateId: 7 }),
        },
      },
      { provide: ToasterService, useValue: { toastMessage } },
      { provide: ZerlinEventService, useValue: { markAsNonPendingInCache: vi.fn(), fetchAndCacheEvents: () => NEVER } },
    ],
  });
  const history = TestBed.inject(PassportHistoryService);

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
