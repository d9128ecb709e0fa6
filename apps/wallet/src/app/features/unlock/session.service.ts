import { Injectable, inject } from '@angular/core';
import { Subject } from 'rxjs';
import { AppResume } from '../../core/native/app-resume';

const LOCK_INTERVAL = 5 * 60 * 1000;

/** Whether the user has shown who they are. Locks every five minutes, however long ago that was. */
@Injectable({ providedIn: 'root' })
export class SessionService {
  private readonly locked = new Subject<void>();

  /** Emits at every lock, also when the session was not unlocked. */
  readonly $locked = this.locked.asObservable();

  isAuth = false;
  /** The warning to make a backup is shown once in a run. */
  hasSeenBackupWarnModal = false;

  private lockedAt = Date.now();

  constructor() {
    setInterval(() => this.resetSession(), LOCK_INTERVAL);
    // The clock stands still while the phone has the app asleep.
    inject(AppResume).$resume.subscribe(() => {
      if (Date.now() - this.lockedAt >= LOCK_INTERVAL) this.resetSession();
    });
  }

  resetSession(): void {
    this.lockedAt = Date.now();
    this.isAuth = false;
    this.locked.next();
  }
}
