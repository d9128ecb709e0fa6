import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { confirmationTimeout } from '@zerlinprivate/wallet-shared-components/confirmation';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { PassportSetting } from '../../../../test/passport';
import { MissingStolenService } from './missing-stolen.service';
import { OwnerActionsService } from './owner-actions.service';
import { PassportDetailsService } from './passport-details.service';
import { PassportService } from './passport.service';

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockReturnValue();
});
afterEach(() => vi.useRealTimers());

/** The passport of an item that is not missing, whose owner then declares it missing. */
async function setUp(transaction: () => Promise<unknown>) {
  const setting = new PassportSetting();
  const told: string[] = [];
  const tell = (message: string) => void told.push(message);
  const toaster = { alert: ({ message }: { message: string }) => tell(message), toastMessage: tell };
  TestBed.configureTestingModule({
    providers: [
      setting.providers,
      OwnerActionsService,
      provideTranslateService(),
      { provide: ToasterService, useValue: toaster },
    ],
  });
  const missingStolen = TestBed.inject(MissingStolenService);
  const send = vi
    .spyOn(missingStolen, 'onToggleMissingStatus')
    .mockImplementation(transaction as () => Promise<boolean>);
  const openBrandPage = vi.spyOn(missingStolen, 'openLostOrStollenIfNeeded').mockResolvedValue();
  await TestBed.inject(PassportService).fetchCertificate();
  await vi.advanceTimersByTimeAsync(0);
  const details = TestBed.inject(PassportDetailsService);
  const { onToggleMissing } = TestBed.inject(OwnerActionsService);
  return { details, onToggleMissing, openBrandPage, send, setting, told };
}

const failed = () => Promise.reject(new Error('500'));
const silent = () => new Promise<never>(() => undefined);

it.each([
  ['is refused', failed, async () => false, ['Error.GenericMessage']],
  ['fails, as does the node', failed, failed, ['Generic.checkConnection']],
  ['is refused, since another phone has made it', failed, async () => true, []],
  ['is slow', silent, async () => false, ['DeclareMissing.unconfirmed']],
  ['is slow, but made', silent, async () => true, []],
  ['is slow, and the node fails', silent, failed, ['DeclareMissing.unconfirmed']],
  ['is slow, and the node falls silent', silent, silent, ['DeclareMissing.unconfirmed']],
])('a declaration that %s is as the chain says', async (_what, transaction, onChain, messages) => {
  const { onToggleMissing, openBrandPage, setting, told } = await setUp(transaction);
  setting.isMissing.mockImplementation(onChain);

  const [isDone] = await Promise.all([onToggleMissing(true), vi.advanceTimersByTimeAsync(confirmationTimeout + 5000)]);

  expect(told).toEqual(messages);
  expect(isDone).toBe(!messages.length);
  expect(openBrandPage).toHaveBeenCalledTimes(isDone ? 1 : 0);
});

it('a declaration that is confirmed late shows then, and is not mistaken for its opposite', async () => {
  let mine!: (receipt: unknown) => void;
  const { details, onToggleMissing, send } = await setUp(() => new Promise((resolve) => (mine = resolve)));
  const late = Promise.all([onToggleMissing(true), vi.advanceTimersByTimeAsync(confirmationTimeout)]);
  expect((await late)[0]).toBe(false);
  expect(details.isMissing()).toBe(false);

  details.setMissing(true); // by the owner's other phone
  send.mockResolvedValueOnce(false);
  expect(await onToggleMissing(false)).toBe(true);
  expect(send.mock.calls.map(([isMissing]) => isMissing)).toEqual([true, false]);

  mine({});
  await vi.advanceTimersByTimeAsync(0);
  expect(details.isMissing()).toBe(true);
});
