import { Injectable } from '@angular/core';

/** Will keep what the wallet knows of its certificates in step with the chain. */
@Injectable({ providedIn: 'root' })
export class ZerlinBlockchainSyncService {
  async syncWithBlockchain(_force = false): Promise<void> {
    // There are no certificates yet.
  }
}
