import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { FakeDialogs } from '../../../../test/dialogs';
import { IsAuthGuard } from './is-auth.guard';
import { SessionService } from './session.service';

it.each([true, false])('answers whether the PIN page unlocked the session: %s', async (unlocks) => {
  const session = { isAuth: false };
  const dialogs = new FakeDialogs();
  TestBed.configureTestingModule({ providers: [dialogs.provider, { provide: SessionService, useValue: session }] });
  const guard = TestBed.inject(IsAuthGuard);

  const first = guard.isAuth();
  expect(await guard.isAuth()).toBe(false); // the first caller's PIN page is open
  await vi.waitFor(() => expect(dialogs.modal).toHaveBeenCalledOnce(), { timeout: 5000 });
  session.isAuth = unlocks;
  dialogs.close();

  expect(await first).toBe(unlocks);
  if (unlocks) expect(await guard.isAuth()).toBe(true);
  expect(dialogs.modal).toHaveBeenCalledOnce();
});
