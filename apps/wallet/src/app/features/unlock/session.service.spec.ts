import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { AppResume } from '../../core/native/app-resume';
import { SessionService } from './session.service';

const minute = 60_000;
const locked = vi.fn();
let $pause: Subject<void>;
let $resume: Subject<void>;
let session: SessionService;

beforeEach(() => {
  vi.useFakeTimers();
  locked.mockReset();
  $pause = new Subject();
  $resume = new Subject();
  TestBed.configureTestingModule({
    providers: [{ provide: AppResume, useValue: { $pause, $resume } }],
  });
  session = TestBed.inject(SessionService);
  session.$locked.subscribe(locked);
  return () => vi.useRealTimers();
});

/** The clock goes on, but no timer does. */
function sleep(minutes: number): void {
  $pause.next();
  vi.setSystemTime(Date.now() + minutes * minute);
  $resume.next();
}

it('locks every five minutes, regardless of the last unlock', () => {
  vi.advanceTimersByTime(299_000);
  session.isAuth = true;

  vi.advanceTimersByTime(999);
  expect(session.isAuth).toBe(true);
  vi.advanceTimersByTime(1);
  expect(session.isAuth).toBe(false);
  expect(locked).toHaveBeenCalledOnce();
});

it('the minutes asleep count', () => {
  session.isAuth = true;
  sleep(4);
  expect(session.isAuth).toBe(true);

  vi.advanceTimersByTime(minute);
  expect(session.isAuth).toBe(false);
  expect(locked).toHaveBeenCalledOnce();

  session.isAuth = true;
  sleep(5);
  expect(session.isAuth).toBe(false);
});

it('a lock that is late, as the phone has slept unnoticed, takes back no PIN that was entered after it was due', () => {
  session.isAuth = true;
  vi.setSystemTime(Date.now() + 5 * minute);
  expect(session.isAuth).toBe(false);

  session.isAuth = true;
  vi.advanceTimersByTime(5 * minute - 1);
  expect(session.isAuth).toBe(true);
  vi.advanceTimersByTime(1);
  expect(session.isAuth).toBe(false);
});

it('the return from a prompt locks nothing that the prompt has unlocked', () => {
  sleep(4);
  $pause.next();
  vi.setSystemTime(Date.now() + minute); // the lock is due
  session.isAuth = true;
  $resume.next();
  expect(session.isAuth).toBe(true);

  $pause.next();
  session.isAuth = true;
  session.resetSession(); // the fixed lock can follow within a second
  $resume.next();
  expect(session.mayBeInOtherHands).toBe(false);

  $pause.next();
  session.isAuth = true;
  vi.setSystemTime(Date.now() + 5 * minute);
  $resume.next();
  expect(session.isAuth).toBe(false);
  expect(session.mayBeInOtherHands).toBe(true);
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

it('stays open when the phone corrects its clock', () => {
  session.isAuth = true;
  vi.setSystemTime(Date.now() - 2000);

  expect(session.isAuth).toBe(true);
  expect(session.mayBeInOtherHands).toBe(false);
});

it('is not open for longer because the clock was set back in between', () => {
  session.isAuth = true;
  const changedHands = vi.fn();
  session.$changesHands().subscribe(changedHands);
  vi.advanceTimersByTime(4 * minute);
  sleep(-3);
  expect(session.isAuth).toBe(true);

  vi.advanceTimersByTime(minute);
  expect(session.isAuth).toBe(false);
  expect(changedHands).toHaveBeenCalled();
});
