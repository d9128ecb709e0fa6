import { Injectable } from '@angular/core';

/** Will connect the wallet with other apps. */
@Injectable({ providedIn: 'root' })
export class WalletConnectV2Init {
  /** A second call changes nothing. */
  async init(): Promise<void> {
    // No app can connect yet.
  }
}
