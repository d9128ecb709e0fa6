import { Injectable } from '@angular/core';

/** Will listen for the tags in products. */
@Injectable({ providedIn: 'root' })
export class ScanService {
  /** A second call changes nothing. */
  init(): void {
    // No tag is read yet.
  }
}
