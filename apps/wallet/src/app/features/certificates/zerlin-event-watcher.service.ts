import { Injectable } from '@angular/core';

/** Will watch for transfers and messages. */
@Injectable({ providedIn: 'root' })
export class ZerlinEventWatcherService {
  initWatch(): void {
    // Nothing is watched yet.
  }
}
