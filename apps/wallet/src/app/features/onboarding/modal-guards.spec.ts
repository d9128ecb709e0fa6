/*
 * Runs the guards through the app's dialog service down to a stub ModalController, so the way from
 * a guard to Ionic's present and dismiss calls is covered too. One promise per test stands for the
 * closing of the modal, and a counter tells how often one was presented. A typical test starts a
 * guard, waits for the modal, closes it and then looks at the answer.
 */
import { TestBed } from '@angular/core/testing';
import { ModalController } from '@ionic/angular';
import { of } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { environment } from '../../../environments/environment';
import { UserService } from '../../core/account/user.service';
import { FeatureFlipService } from '../../core/platform/feature-flip.service';
import { IsAuthGuard } from '../unlock/is-auth.guard';
import { SessionService } from '../unlock/session.service';
import { FakeLoginGuard } from './fake-login.guard';
import { HasOnboardedGuard } from './has-onboarded.guard';
import { UserAgreedAndOnboardedGuard } from './user-agreed-and-onboarded.guard';

/**
 * This stub and the next are changed while the tests run, so beforeEach writes their starting
 * values back.
 */
const session = { isAuth: false };
const user = {
  hasFakeLoggedIn: false,
  hasOnboarded: () => of(false),
  hasAgreePrivacyPolicy: { getOnce: () => of(false) },
};
let close: () => void;
let opened: number;

beforeEach(() => {
  // A promise runs its executor at once, so close is set before a test can call it. It settles
  // both dismiss hooks, for code that waits for either.
  const closed = new Promise<void>((resolve) => (close = resolve));
  opened = 0;
  const create = async () => ({
    // Counts on present and not on create, so a modal that is created but never shown leaves the
    // counter at 0.
    present: async () => void opened++,
    onWillDismiss: () => closed,
    onDidDismiss: () => closed,
  });
  TestBed.configureTestingModule({
    providers: [
      { provide: ModalController, useValue: { create } },
      { provide: SessionService, useValue: Object.assign(session, { isAuth: false }) },
      { provide: UserService, useValue: Object.assign(user, { hasFakeLoggedIn: false }) },
      { provide: FeatureFlipService, useValue: { $isFeatureFlipOnce: () => of(true) } },
    ],
  });
});
afterEach(() => void Object.assign(environment, { isBaidu: false }));

const isOpen = (): Promise<void> => vi.waitFor(() => expect(opened).toBe(1), { timeout: 5000 });

// Runs once with an unlock and once without. The answer has to follow session.isAuth after the
// closing, not the closing itself.
it.each([true, false])('the PIN page decides whether the owner is there: %s', async (unlocks) => {
  const guard = TestBed.inject(IsAuthGuard);

  // Not awaited, as it stays pending while its page is open and so lets the second call meet that
  // state.
  const first = guard.isAuth();
  expect(await guard.isAuth()).toBe(false); // somebody else's PIN page is open
  await isOpen();
  // Stands for the result of the PIN page, which must be in place before the closing releases the
  // guard.
  session.isAuth = unlocks;
  close();

  expect(await first).toBe(unlocks);
  // After an unlock the session answers by itself, so no second page opens and the counter stays
  // at 1.
  if (unlocks) expect(await guard.isAuth()).toBe(true);
  expect(opened).toBe(1);
});

it('the introduction is waited for, also by who comes second', async () => {
  const guard = TestBed.inject(HasOnboardedGuard);
  const passed = vi.fn();
  const both = Promise.all([guard.canActivate().then(passed), guard.canActivate().then(passed)]);
  await isOpen();
  // Neither call may have passed yet, though only one of them opened the modal.
  expect(passed).not.toHaveBeenCalled();
  close();
  await both;
  expect(opened).toBe(1);
});

it('the login for show appears once in a run', async () => {
  const guard = TestBed.inject(FakeLoginGuard);
  const first = guard.canActivate();
  await isOpen();
  close();
  await first;
  // The flip still emits true, so the counter stays at 1 only because the first run set
  // hasFakeLoggedIn.
  await guard.canActivate();
  expect(opened).toBe(1);
});

it('the agreement is asked for in the edition for China, and only there', async () => {
  const guard = TestBed.inject(UserAgreedAndOnboardedGuard);
  await guard.canActivate();
  expect(opened).toBe(0);

  // Changes the shared object in place, which works because the guard reads the flag on each call.
  Object.assign(environment, { isBaidu: true });
  const asked = guard.canActivate();
  await isOpen();
  close();
  expect(await asked).toBe(true);
});
