import { Injectable, inject } from '@angular/core';
import { BackupService } from '../backup-service/backup.service';

const LOCK_INTERVAL = 5 * 60 * 1000;

/** Whether the user has shown who they are. Locks every five minutes, however long ago that was. */
@Injectable({ providedIn: 'root' })
export class SessionService {
  private readonly backup = inject(BackupService);

  isAuth = false;
  /** The warning to make a backup is shown once in a run. */
  hasSeenBackupWarnModal = false;

  constructor() {
    setInterval(() => this.resetSession(), LOCK_INTERVAL);
  }

  resetSession(): void {
    this.isAuth = false;
    void this.backup.logout();
  }
}
