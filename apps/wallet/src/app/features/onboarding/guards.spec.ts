/*
 * Runs the three onboarding guards against a fake dialog service and checks how often each opens
 * its modal and when it lets a navigation pass. The stubs answer that the user has done nothing
 * yet, so the guards have a reason to ask, and the tests close the fake dialog by hand to release
 * them.
 */
import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { FakeDialogs } from '../../../../test/dialogs';
import { environment } from '../../../environments/environment';
import { UserService } from '../../core/account/user.service';
import { FeatureFlipService } from '../../core/platform/feature-flip.service';
import { FakeLoginGuard } from './fake-login.guard';
import { HasOnboardedGuard } from './has-onboarded.guard';
import { UserAgreedAndOnboardedGuard } from './user-agreed-and-onboarded.guard';

/**
 * One object serves all tests, and the fake login guard writes to it, so beforeEach sets
 * hasFakeLoggedIn back to false.
 */
const user = {
  hasFakeLoggedIn: false,
  hasOnboarded: () => of(false),
  hasAgreePrivacyPolicy: { getOnce: () => of(false) },
};
let dialogs: FakeDialogs;

// Compiling it takes a busy machine long.
beforeAll(() => import('./intro/intro.page'), 60_000);

beforeEach(() => {
  dialogs = new FakeDialogs();
  TestBed.configureTestingModule({
    providers: [
      dialogs.provider,
      { provide: UserService, useValue: Object.assign(user, { hasFakeLoggedIn: false }) },
      { provide: FeatureFlipService, useValue: { $isFeatureFlipOnce: () => of(true) } },
    ],
  });
});
// The environment object is shared by the whole module, so a flag left at true would change the
// agreement guard's answer in a later test.
afterEach(() => void Object.assign(environment, { isBaidu: false }));

/**
 * A guard reaches the dialog only after some awaits and a dynamic import, so the call has to be
 * polled for.
 */
const isOpen = (): Promise<void> => vi.waitFor(() => expect(dialogs.modal).toHaveBeenCalledOnce(), { timeout: 5000 });

it('a second navigation waits for the open introduction too', async () => {
  const guard = TestBed.inject(HasOnboardedGuard);
  const passed = vi.fn();
  // Both calls start before a modal is open, which is when the shared promise must keep the second
  // from opening another.
  const both = Promise.all([guard.canActivate().then(passed), guard.canActivate().then(passed)]);
  await isOpen();
  expect(passed).not.toHaveBeenCalled();
  dialogs.close();
  await both;
  expect(dialogs.modal).toHaveBeenCalledOnce();
});

it('the fake login appears once per run', async () => {
  const guard = TestBed.inject(FakeLoginGuard);
  const first = guard.canActivate();
  await isOpen();
  dialogs.close();
  await first;
  // The stub flip is still on, so only hasFakeLoggedIn keeps the modal from opening again.
  await guard.canActivate();
  expect(dialogs.modal).toHaveBeenCalledOnce();
});

it('the agreement is asked for in the edition for China, and only there', async () => {
  const guard = TestBed.inject(UserAgreedAndOnboardedGuard);
  // The stub consent is false, so isBaidu alone decides that nothing is asked here.
  await guard.canActivate();
  expect(dialogs.modal).not.toHaveBeenCalled();

  Object.assign(environment, { isBaidu: true });
  const asked = guard.canActivate();
  await isOpen();
  dialogs.close();
  expect(await asked).toBe(true);
});
