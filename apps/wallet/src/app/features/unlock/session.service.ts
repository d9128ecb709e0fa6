import { Injectable, inject, signal } from '@angular/core';
import { Subject, merge, timer, type Observable } from 'rxjs';
import { AppResume } from '../../core/native/app-resume';

export const LOCK_INTERVAL = 5 * 60 * 1000;

/** Whether the user has entered the PIN. Locks on a fixed five-minute interval, regardless of the last unlock. */
@Injectable({ providedIn: 'root' })
export class SessionService {
  private readonly locked = new Subject<void>();
  private readonly resumedLocked = new Subject<void>();
  private readonly unlocked = signal(false);

  /** Emits at every lock, also when the session was not unlocked. */
  readonly $locked = this.locked.asObservable();
  /**
   * Emits when the app returns from the background and the session is locked. Closes what the owner may show or copy for
   * longer than the session lasts, such as a code.
   */
  readonly $resumedLocked = this.resumedLocked.asObservable();

  /** The backup reminder is shown once per run. */
  hasSeenBackupWarnModal = false;

  /** How many wrong PINs were entered since the last unlock. */
  readonly wrongPins = signal(0);

  private lockedAt = Date.now();
  /** When somebody last entered the PIN. 0 again once the app has returned from the background locked. */
  private unlockedAt = 0;

  constructor() {
    setInterval(() => this.resetSession(), LOCK_INTERVAL);
    // Timers don't run while the app is in the background.
    inject(AppResume).$resume.subscribe(() => {
      const elapsed = Date.now() - this.lockedAt; // negative if somebody has set the clock back
      if (elapsed < 0 || elapsed >= LOCK_INTERVAL) this.resetSession();
      if (this.isAuth) return;
      this.unlockedAt = 0;
      this.resumedLocked.next();
    });
  }

  /** Backed by a signal, so effects and templates can follow it. */
  get isAuth(): boolean {
    return this.unlocked();
  }

  set isAuth(isAuth: boolean) {
    this.unlocked.set(isAuth);
    if (!isAuth) return;
    this.unlockedAt = Date.now();
    this.wrongPins.set(0);
  }

  /** Whether somebody else may hold the phone: always from the app's start to the PIN, then as `$changesHands` says. */
  get mayBeInOtherHands(): boolean {
    return Date.now() - this.unlockedAt >= LOCK_INTERVAL;
  }

  /**
   * Emits once somebody else may hold the phone: when the app returns locked, or five minutes after the PIN. The lock
   * alone says nothing of that, as it can follow the PIN within a second. Closes what asks for no PIN after the answer.
   */
  $changesHands(): Observable<unknown> {
    return merge(this.$resumedLocked, timer(new Date(this.unlockedAt + LOCK_INTERVAL)));
  }

  resetSession(): void {
    this.lockedAt = Date.now();
    this.isAuth = false;
    this.locked.next();
  }
}
