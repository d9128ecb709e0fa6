import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { NEVER, Subject, firstValueFrom, of, type Observable } from 'rxjs';
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { UserService } from '../../core/account/user.service';
import { AppResume } from '../../core/native/app-resume';
import { Dialogs, type DialogOptions } from '../../core/ui/dialogs';
import { IsAuthGuard } from './is-auth.guard';
import { OwnerConsent } from './owner-consent';
import type { AuthPage } from './pin/auth.page';
import { SessionService } from './session.service';

@Component({ template: '' })
class AnyPage {}

const minute = 60_000;
const $resume = new Subject<void>();

/** Stands for the PIN page. Nobody enters anything, unless a test says so. */
const pinPage = vi.fn<(component: unknown, options: DialogOptions<AuthPage>) => Promise<unknown>>();
/** Stands for the question, which is open until `answer` is called or it must close. */
const question = vi.fn<(closeOn: Observable<unknown>) => Promise<boolean | undefined>>();
let answer: (isYes: boolean) => void;
const toast = vi.fn();

const closing = ({ closeOn }: DialogOptions<AuthPage>): Promise<undefined> =>
  firstValueFrom(closeOn!).then(() => undefined);

const enterPin = async (): Promise<string> => {
  TestBed.inject(SessionService).isAuth = true;
  return 'unlocked';
};

beforeAll(async () => void (await import('./pin/auth.page'))); // it loads for longer than a test waits
beforeEach(() => {
  vi.useFakeTimers();
  toast.mockReset();
  pinPage.mockReset().mockImplementation((_, options) => closing(options));
  question.mockReset().mockImplementation((closeOn) => {
    const answered = new Promise<boolean>((resolve) => (answer = resolve));
    return Promise.race([answered, firstValueFrom(closeOn).then(() => undefined)]);
  });
  return () => vi.useRealTimers();
});

async function consent({ hasPinCode = true } = {}): Promise<OwnerConsent> {
  TestBed.configureTestingModule({
    providers: [
      provideRouter([{ path: '**', component: AnyPage }]),
      { provide: AppResume, useValue: { $pause: NEVER, $resume } },
      { provide: Dialogs, useValue: { modal: pinPage } },
      { provide: ToasterService, useValue: { show: toast } },
      { provide: UserService, useValue: { hasPinCode: of(hasPinCode) } },
    ],
  });
  const service = TestBed.inject(OwnerConsent);
  await TestBed.inject(Router).navigateByUrl('/passport');
  return service;
}

const opened = (count: number): Promise<void> => vi.waitFor(() => expect(pinPage).toHaveBeenCalledTimes(count));
const asked = (count: number): Promise<void> => vi.waitFor(() => expect(question).toHaveBeenCalledTimes(count));

it('asks for the PIN first, and says what it is for', async () => {
  const service = await consent();
  pinPage.mockImplementation(async () => {
    expect(question).not.toHaveBeenCalled();
    return enterPin();
  });
  const consenting = service.ask(question, { purpose: 'An app asks' });
  await asked(1);
  answer(true);

  expect(await consenting).toBe(true);
  expect(pinPage.mock.lastCall![1].inputs).toEqual({ purpose: 'An app asks' });
});

it('asks at once without a PIN, and leaves the question open', async () => {
  const consenting = (await consent({ hasPinCode: false })).ask(question);
  await asked(1);
  $resume.next();
  await vi.advanceTimersByTimeAsync(10 * minute);
  answer(true);

  expect(await consenting).toBe(true);
  expect(pinPage).not.toHaveBeenCalled();
});

it.each<[string, () => unknown]>([
  ['the app comes back locked', () => (TestBed.inject(SessionService).resetSession(), $resume.next())],
  ['five minutes have passed since the PIN', () => vi.advanceTimersByTimeAsync(5 * minute)],
  [
    'five minutes have passed since the PIN, four of them asleep',
    () => {
      vi.setSystemTime(Date.now() + 4 * minute);
      $resume.next();
      return vi.advanceTimersByTimeAsync(minute);
    },
  ],
])('an open question closes, and comes again after a new PIN, once %s', async (_, leave) => {
  const service = await consent();
  pinPage.mockImplementation(enterPin);
  const consenting = service.ask(question);
  await asked(1);
  const answerLate = answer;
  await leave();
  answerLate(true);
  await asked(2);
  expect(pinPage).toHaveBeenCalledTimes(2);
  answer(false);

  expect(await consenting).toBe(false);
});

it('a PIN that has slept for too long is asked for again, and no question opens before it', async () => {
  const service = await consent();
  await enterPin();
  vi.setSystemTime(Date.now() + 4 * minute);
  $resume.next();
  await vi.advanceTimersByTimeAsync(minute);
  pinPage.mockImplementationOnce(async () => {
    expect(question).not.toHaveBeenCalled();
    return enterPin();
  });
  const consenting = service.ask(question);
  await asked(1);
  answer(true);

  expect(await consenting).toBe(true);
  expect(pinPage).toHaveBeenCalledOnce();
});

it('the PIN counts also if the session locks while the PIN page closes', async () => {
  const service = await consent();
  pinPage.mockImplementationOnce(async () => {
    const entered = await enterPin();
    TestBed.inject(SessionService).resetSession();
    return entered;
  });
  const consenting = service.ask(question);
  await asked(1);
  answer(true);

  expect(await consenting).toBe(true);
});

it('the fixed lock leaves an open question alone', async () => {
  const service = await consent();
  await vi.advanceTimersByTimeAsync(5 * minute - 1000);
  pinPage.mockImplementationOnce(enterPin);
  const consenting = service.ask(question);
  await asked(1);
  await vi.advanceTimersByTimeAsync(minute);
  expect(TestBed.inject(SessionService).isAuth).toBe(false);
  answer(true);

  expect(await consenting).toBe(true);
});

it('no question opens over a PIN page that came while it was prepared: it comes again after that', async () => {
  const service = await consent();
  const guard = TestBed.inject(IsAuthGuard);
  let closePinPage!: () => void;
  pinPage
    .mockImplementationOnce(enterPin)
    .mockReturnValueOnce(new Promise<void>((resolve) => (closePinPage = resolve)))
    .mockImplementationOnce(enterPin);
  question.mockImplementationOnce(async (closeOn) => {
    TestBed.inject(SessionService).resetSession(); // the fixed lock can follow the PIN within a second
    void guard.isAuth();
    const answered = new Promise<boolean>((resolve) => setTimeout(resolve, 1000, true));
    return Promise.race([answered, firstValueFrom(closeOn).then(() => undefined)]);
  });
  const consenting = service.ask(question, { purpose: 'An app asks' });
  await opened(2);
  await vi.advanceTimersByTimeAsync(1000);
  expect(question).toHaveBeenCalledOnce();

  closePinPage();
  await asked(2);
  expect(pinPage.mock.lastCall![1].inputs).toEqual({ purpose: 'An app asks' });
  answer(false);
  expect(await consenting).toBe(false);
});

it('a PIN page that gives up by itself opens again, and only the user’s closing is a no', async () => {
  const service = await consent();
  pinPage.mockResolvedValueOnce('abandoned').mockResolvedValueOnce(undefined);
  expect(await service.ask(question)).toBe(false);
  expect(pinPage).toHaveBeenCalledTimes(2);
});

it.each<[string, (request: Subject<void>) => unknown]>([
  ['the request is over', (request) => request.next()],
  ['its page is left', () => TestBed.inject(Router).navigateByUrl('/list')],
  ['nobody enters the PIN for five minutes', () => vi.advanceTimersByTimeAsync(5 * minute)],
])('nobody has answered when %s', async (_, end) => {
  const service = await consent();
  const request = new Subject<void>();
  const consenting = service.ask(question, { closeOn: request });
  await opened(1);
  await end(request);

  expect(await consenting).toBeUndefined();
  expect(pinPage).toHaveBeenCalledOnce();
  expect(question).not.toHaveBeenCalled();
});

it.each<[string, { staysOpen: boolean; isOpenBefore?: boolean; isAnswered?: boolean }, boolean]>([
  ['whose app has taken it back', { staysOpen: true }, false],
  ['that the user has refused', { staysOpen: true, isAnswered: true }, true],
  ['in an open session', { staysOpen: true, isOpenBefore: true }, true],
  ['of the page that the user has left', { staysOpen: false }, true],
])('a PIN opens the wallet after a question %s: %j', async (_, { staysOpen, isOpenBefore, isAnswered }, isOpen) => {
  const service = await consent();
  const session = TestBed.inject(SessionService);
  pinPage.mockImplementation(enterPin);
  if (isOpenBefore) await enterPin();
  const request = new Subject<void>();
  const consenting = service.ask(question, { closeOn: request, staysOpen });
  await asked(1);
  if (isAnswered) answer(false);
  else request.next();

  expect(await consenting).toBe(isAnswered ? false : undefined);
  expect([session.isAuth, !session.mayBeInOtherHands]).toEqual([isOpen, isOpen]);
});

it('a question that is taken back locks nothing that another PIN has opened', async () => {
  const service = await consent();
  const session = TestBed.inject(SessionService);
  pinPage.mockImplementationOnce(enterPin);
  const request = new Subject<void>();
  const consenting = service.ask(question, { closeOn: request, staysOpen: true });
  await asked(1);
  session.resetSession(); // the fixed lock can follow the PIN within a second
  await vi.advanceTimersByTimeAsync(1000);
  await enterPin();
  request.next();

  expect(await consenting).toBeUndefined();
  expect(session.isAuth).toBe(true);
});

it('a request opens no PIN page if another one was open for as long as it may wait', async () => {
  const service = await consent();
  let closePinPage!: () => void;
  pinPage.mockReturnValueOnce(new Promise<void>((resolve) => (closePinPage = resolve)));
  void TestBed.inject(IsAuthGuard).isAuth();
  await opened(1);
  const consenting = service.ask(question);
  vi.setSystemTime(Date.now() + 5 * minute); // the timers stood still
  closePinPage();

  expect(await consenting).toBeUndefined();
  expect(pinPage).toHaveBeenCalledOnce();
});

describe('A tap that decides', () => {
  const tap = async (options?: { hasPinCode: boolean }): Promise<() => Promise<boolean>> => {
    const service = await consent(options);
    return () => service.isOwnersTap('Share the wallet');
  };

  it('comes after the PIN: the one before only opens the PIN page', async () => {
    const isOwnersTap = await tap();
    pinPage.mockImplementation(enterPin);
    expect(await isOwnersTap()).toBe(false);
    expect(pinPage.mock.lastCall![1].inputs).toEqual({ purpose: 'Share the wallet' });
    expect(toast).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ message: 'Pin.tapAgain' }));

    expect(await isOwnersTap()).toBe(true);
    expect(pinPage).toHaveBeenCalledOnce();
  });

  it('is not asked for once the PIN page was closed, or its page left', async () => {
    const isOwnersTap = await tap();
    pinPage.mockResolvedValueOnce(undefined);
    expect(await isOwnersTap()).toBe(false);

    const tapping = isOwnersTap();
    await opened(2);
    await TestBed.inject(Router).navigateByUrl('/list');
    expect(await tapping).toBe(false);
    expect(toast).not.toHaveBeenCalled();
  });

  it('counts at once without a PIN, which is chosen first', async () => {
    const isOwnersTap = await tap({ hasPinCode: false });
    pinPage.mockImplementation(enterPin);
    expect(await isOwnersTap()).toBe(true);
    expect(pinPage).toHaveBeenCalledOnce();
  });
});
