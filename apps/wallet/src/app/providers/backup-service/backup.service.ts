import { Injectable } from '@angular/core';
import type { Network } from '@zerlin/deployment';

/** Will keep the wallet's backups. */
@Injectable({ providedIn: 'root' })
export class BackupService {
  init(_network: Network): void {
    // There are no backups yet.
  }

  /** Signs out of the cloud drive. */
  async logout(): Promise<void> {
    // Nobody can sign in yet.
  }
}
