import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, mapToCanActivate, provideRouter } from '@angular/router';
import { NEVER, of, throwError, type Observable } from 'rxjs';
import { expect, it, onTestFinished, vi } from 'vitest';
import { FakeDialogs } from '../../../../test/dialogs';
import { keystoreTimeout } from '../../core/account/secret-store';
import { UserService } from '../../core/account/user.service';
import { NavigationService } from '../../core/platform/navigation.service';
import { IsAuthGuard } from './is-auth.guard';
import { SessionService } from './session.service';

@Component({ template: '' })
class AnyPage {}

function lockedGuard(hasPinCode: Observable<boolean> = of(true)) {
  const session = { isAuth: false };
  const dialogs = new FakeDialogs();
  TestBed.configureTestingModule({
    providers: [
      provideRouter([
        { path: '', pathMatch: 'full', redirectTo: 'list' },
        { path: 'words', canActivate: mapToCanActivate([IsAuthGuard]), component: AnyPage },
        { path: 'order', canActivate: mapToCanActivate([IsAuthGuard]), component: AnyPage },
        { path: '**', component: AnyPage },
      ]),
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

it('a PIN allows no tap on a page that a link has covered meanwhile, but a request of any page', async () => {
  const { session, dialogs, guard } = lockedGuard();
  const router = TestBed.inject(Router);
  await router.navigateByUrl('/list');
  dialogs.modal.mockImplementation(async () => {
    await router.navigateByUrl('/passport');
    session.isAuth = true;
  });
  expect(await guard.isAuth()).toBe(false);
  expect(await guard.isAuth()).toBe(true);

  session.isAuth = false;
  await router.navigateByUrl('/list');
  expect(await guard.unlock()).toBe(true);
});

it.each([
  ['there is none', of(false), true],
  ['there is one', of(true), false],
  ['the store can’t say whether there is one', throwError(() => new Error('unreadable')), false],
  ['the store is silent', NEVER, false],
])('an owner’s consent needs no PIN only if there is none: %s', async (_, hasPinCode, isFree) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { guard, dialogs } = lockedGuard(hasPinCode);
  dialogs.close();
  const answer = guard.unlock();
  await vi.advanceTimersByTimeAsync(keystoreTimeout);
  expect(await answer).toBe(isFree);
  expect(dialogs.modal).toHaveBeenCalledTimes(isFree ? 0 : 1);
});

it.each([
  ['there is none', of(false), 1],
  ['there is one', of(true), 0],
  ['the store can’t say whether there is one', throwError(() => new Error('unreadable')), 0],
  ['the store is silent', NEVER, 0],
])('lets the user choose a PIN only if there is none: %s', async (_, hasPinCode, pinPages) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { guard, dialogs } = lockedGuard(hasPinCode);
  dialogs.close();
  const answer = guard.choosePinIfNone();
  await vi.advanceTimersByTimeAsync(keystoreTimeout);
  expect(await answer).toBe(!pinPages);
  expect(dialogs.modal).toHaveBeenCalledTimes(pinPages);
});

it.each([
  [['unlocked'], true],
  [['chosen', 'unlocked'], true],
  [['chosen', undefined], false],
  [[undefined], false],
  [['abandoned'], false],
])(
  'a PIN that must be typed is asked for in an open session, and once more if it was only just chosen: %j',
  async (answers, isTyped) => {
    const { guard, dialogs, session } = lockedGuard();
    session.isAuth = true;
    for (const answer of answers) dialogs.modal.mockResolvedValueOnce(answer);
    expect(await Promise.all([guard.typePin('Words'), guard.typePin('Words')])).toEqual([isTyped, isTyped]);
    expect(dialogs.modal).toHaveBeenCalledTimes(answers.length);
  },
);

it('a closed PIN page refuses only the consent that opened it', async () => {
  const { guard, dialogs, session } = lockedGuard();
  dialogs.modal.mockResolvedValueOnce(undefined);
  dialogs.modal.mockImplementationOnce(async () => void (session.isAuth = true));
  expect(await Promise.all([guard.unlock(), guard.unlock(), guard.unlock()])).toEqual([false, true, true]);
  expect(dialogs.modal).toHaveBeenCalledTimes(2);
});

it.each<[string, boolean, (guard: IsAuthGuard) => void]>([
  ['for another link', true, () => void TestBed.inject(Router).navigateByUrl('/words')],
  ['for a tap', true, (guard) => void guard.isAuth()],
  ['for a tap, and is closed', false, (guard) => void guard.isAuth()],
])('the last link waits for the PIN page that is open %s', async (_, unlocks, openPinPage) => {
  const { session, dialogs, guard } = lockedGuard();
  const router = TestBed.inject(Router);
  await router.navigateByUrl('/list');
  openPinPage(guard);
  await vi.waitFor(() => expect(dialogs.modal).toHaveBeenCalledOnce(), { timeout: 20_000 });

  const links = ['/words?jwt=1', '/words?jwt=2', '/order'].map((url) => router.navigateByUrl(url));
  await new Promise((resolve) => setTimeout(resolve)); // the router has met the guard
  session.isAuth = unlocks;
  dialogs.close();

  expect(await Promise.all(links)).toEqual([false, false, unlocks]);
  expect(router.url).toBe(unlocks ? '/order' : '/list');
  expect(dialogs.modal).toHaveBeenCalledOnce();
});

it.each<[string, string[], string[]]>([
  ['to the page before them', ['/list', '/settings', '/words', '/order'], ['/settings', '/list']],
  ['also from another page', ['/list', '/settings', '/words', '/order', '/thread'], ['/settings', '/list']],
  ['to the first page if there is none', ['/words', '/order'], ['/list']],
])('back skips the locked pages, %s', async (_, visited, shown) => {
  const { session, dialogs } = lockedGuard();
  const navigation = TestBed.inject(NavigationService);
  const router = TestBed.inject(Router);
  router.setUpLocationChangeListener();
  session.isAuth = true;
  for (const url of visited) await router.navigateByUrl(url);
  session.isAuth = false;

  for (const url of shown) {
    navigation.back();
    await vi.waitFor(() => expect(router.url).toBe(url));
  }
  expect(dialogs.modal).not.toHaveBeenCalled();
});
