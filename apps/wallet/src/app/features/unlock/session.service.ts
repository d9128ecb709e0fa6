import { Injectable, inject, signal } from '@angular/core';
import { Subject, defer, merge, startWith, switchMap, timer, type Observable } from 'rxjs';
import { AppResume } from '../../core/native/app-resume';

export const LOCK_INTERVAL = 5 * 60 * 1000;

/** Milliseconds by which a phone may set its own clock back, when it learns the time from the network. */
const clockCorrection = 10_000;

/**
 * Whether the user has entered the PIN. Locks on a fixed five-minute interval, regardless of the last unlock. The clock
 * counts, also while the phone sleeps and no timer runs.
 */
@Injectable({ providedIn: 'root' })
export class SessionService {
  private readonly app = inject(AppResume);
  private readonly locked = new Subject<void>();
  private readonly resumedLocked = new Subject<number>();
  private readonly unlocked = signal(false);

  /** Emits at every lock, also when the session was not unlocked. */
  readonly $locked = this.locked.asObservable();
  /**
   * Emits when the app returns from the background with a locked session, and when a PIN is taken back. What may stay open
   * for longer than the session, such as a code, then closes if it was opened at the emitted time or later. That is the
   * time of the PIN, or 0 to close all.
   */
  readonly $resumedLocked = this.resumedLocked.asObservable();

  /** The backup reminder is shown once per run. */
  hasSeenBackupWarnModal = false;

  /** How many wrong PINs were entered since the last unlock. */
  readonly wrongPins = signal(0);

  /** When somebody last entered the PIN. 0 again once the app has returned from the background locked. */
  unlockedAt = 0;

  private lockedAt = Date.now();
  /** Infinity while the app is in the foreground. */
  private pausedAt = Infinity;

  constructor() {
    this.locked
      .pipe(
        startWith(undefined),
        switchMap(() => this.intervalSince(this.lockedAt)),
      )
      .subscribe(() => this.resetSession());
    this.app.$pause.subscribe(() => (this.pausedAt = Date.now()));
    this.app.$resume.subscribe(() => this.resume());
  }

  /** Backed by a signal, so effects and templates can follow it. */
  get isAuth(): boolean {
    return this.unlocked() && !hasPassed(this.lockedAt);
  }

  set isAuth(isAuth: boolean) {
    if (hasPassed(this.lockedAt)) this.resetSession(); // it is late, and would take back what the PIN has unlocked
    this.unlocked.set(isAuth);
    if (!isAuth) return;
    this.unlockedAt = Date.now();
    this.wrongPins.set(0);
  }

  /** Whether somebody else may hold the phone: always from the app's start to the PIN, then as `$changesHands` says. */
  get mayBeInOtherHands(): boolean {
    return hasPassed(this.unlockedAt);
  }

  /**
   * Emits once somebody else may hold the phone: when the app returns locked, or five minutes after the PIN. The lock
   * alone says nothing of that, as it can follow the PIN within a second. Closes what asks for no PIN after the answer.
   * What takes its time begins with `IsAuthGuard.isAuth({ takesTime: true })`, or it could close after a moment.
   */
  $changesHands(): Observable<unknown> {
    return merge(this.$resumedLocked, this.intervalSince(this.unlockedAt));
  }

  resetSession(): void {
    this.lockedAt = Date.now();
    this.unlocked.set(false);
    this.locked.next();
  }

  /** Locks what the last PIN has opened, as if nobody had entered it. `unlockedAt` is the time of the PIN before it. */
  takeBackPin(unlockedAt: number): void {
    const takenBack = this.unlockedAt;
    this.unlockedAt = unlockedAt;
    this.resetSession();
    if (this.mayBeInOtherHands) this.resumedLocked.next(takenBack);
  }

  private resume(): void {
    // Android also pauses the app for its fingerprint prompt, which may just have unlocked it.
    const isUnlockedMeanwhile = this.unlockedAt >= this.pausedAt && !this.mayBeInOtherHands;
    this.pausedAt = Infinity;
    if (isUnlockedMeanwhile) return;
    if (hasPassed(this.lockedAt)) this.resetSession();
    if (this.isAuth) return;
    this.unlockedAt = 0;
    this.resumedLocked.next(0);
  }

  /**
   * Emits five minutes after `time`. As no timer runs in the background, each return of the app sets another one. The
   * first one stays: somebody may have set the clock back meanwhile.
   */
  private intervalSince(time: number): Observable<unknown> {
    const $end = defer(() => timer(new Date(time + LOCK_INTERVAL)));
    return merge($end, this.app.$resume.pipe(switchMap(() => $end)));
  }
}

/** Whether five minutes have passed since `time`, or somebody has set the clock back. */
function hasPassed(time: number): boolean {
  const elapsed = Date.now() - time;
  return elapsed < -clockCorrection || elapsed >= LOCK_INTERVAL;
}
