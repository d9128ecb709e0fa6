import { TestBed } from '@angular/core/testing';
import { of, throwError, type Observable } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { FakeDialogs } from '../../../../test/dialogs';
import { UserService } from '../../core/account/user.service';
import { IsAuthGuard } from './is-auth.guard';
import { SessionService } from './session.service';

function lockedGuard(hasPinCode: Observable<boolean> = of(true)) {
  const session = { isAuth: false };
  const dialogs = new FakeDialogs();
  TestBed.configureTestingModule({
    providers: [
      dialogs.provider,
      { provide: SessionService, useValue: session },
      { provide: UserService, useValue: { hasPinCode } },
    ],
  });
  return { session, dialogs, guard: TestBed.inject(IsAuthGuard) };
}

it.each([true, false])('answers whether the PIN page unlocked the session: %s', async (unlocks) => {
  const { session, dialogs, guard } = lockedGuard();
  const first = guard.isAuth();
  expect(await guard.isAuth()).toBe(false); // the first caller's PIN page is open
  await vi.waitFor(() => expect(dialogs.modal).toHaveBeenCalledOnce(), { timeout: 20_000 });
  session.isAuth = unlocks;
  dialogs.close();

  expect(await first).toBe(unlocks);
  if (unlocks) expect(await guard.isAuth()).toBe(true);
  expect(dialogs.modal).toHaveBeenCalledOnce();
});

it.each([
  ['there is none', of(false), true],
  ['there is one', of(true), false],
  ['the store can’t say whether there is one', throwError(() => new Error('unreadable')), false],
])('an owner’s consent needs no PIN only if there is none: %s', async (_, hasPinCode, isFree) => {
  const { guard } = lockedGuard(hasPinCode);
  const askForPin = vi.spyOn(guard, 'presentModalAndWaitAuth').mockResolvedValue();
  expect(await guard.unlock()).toBe(isFree);
  expect(askForPin).toHaveBeenCalledTimes(isFree ? 0 : 1);
});

it('a closed PIN page refuses only the consent that opened it', async () => {
  const { guard, session } = lockedGuard();
  const askForPin = vi.spyOn(guard, 'presentModalAndWaitAuth').mockResolvedValueOnce();
  askForPin.mockImplementationOnce(async () => void (session.isAuth = true));
  expect(await Promise.all([guard.unlock(), guard.unlock(), guard.unlock()])).toEqual([false, true, true]);
  expect(askForPin).toHaveBeenCalledTimes(2);
});
