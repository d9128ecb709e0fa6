import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { AppResume } from '../../core/native/app-resume';
import { SessionService } from './session.service';

const locked = vi.fn();
const $resume = new Subject<void>();
let session: SessionService;

beforeEach(() => {
  vi.useFakeTimers();
  locked.mockReset();
  TestBed.configureTestingModule({
    providers: [{ provide: AppResume, useValue: { $resume } }],
  });
  session = TestBed.inject(SessionService);
  session.$locked.subscribe(locked);
  return () => vi.useRealTimers();
});

it('locks every five minutes, regardless of the last unlock', () => {
  vi.advanceTimersByTime(299_000);
  session.isAuth = true;

  vi.advanceTimersByTime(999);
  expect(session.isAuth).toBe(true);
  vi.advanceTimersByTime(1);
  expect(session.isAuth).toBe(false);
  expect(locked).toHaveBeenCalledOnce();
});

it('locks on resume after five minutes in the background, where timers don’t run', () => {
  session.isAuth = true;
  vi.setSystemTime(Date.now() + 299_000);
  $resume.next();
  expect(session.isAuth).toBe(true);

  vi.setSystemTime(Date.now() + 1000);
  $resume.next();
  expect(session.isAuth).toBe(false);
});

it('may be in other hands from the start, a return to the locked app, or five minutes after the PIN', () => {
  expect(session.mayBeInOtherHands).toBe(true);
  session.isAuth = true;
  $resume.next();
  expect(session.mayBeInOtherHands).toBe(false);

  session.resetSession();
  $resume.next();
  expect(session.mayBeInOtherHands).toBe(true);
  session.isAuth = true;
  session.resetSession();
  vi.advanceTimersByTime(299_999);
  expect(session.mayBeInOtherHands).toBe(false);
  vi.advanceTimersByTime(1);
  expect(session.mayBeInOtherHands).toBe(true);
});

it('locks on resume when the clock has been set back', () => {
  session.isAuth = true;
  vi.setSystemTime(Date.now() - 60_000);
  $resume.next();

  expect(session.isAuth).toBe(false);
});
