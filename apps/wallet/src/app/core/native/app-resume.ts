import { Injectable } from '@angular/core';
import { App } from '@capacitor/app';
import { Observable, share } from 'rxjs';

/** Tells each time that the wallet comes back to the front: on a phone the app, in a browser its tab. */
@Injectable({ providedIn: 'root' })
export class AppResume {
  // Not Ionic's own event: Android sends none to a page without Cordova.
  readonly $resume = new Observable<void>((resumed) => {
    const listening = App.addListener('resume', () => resumed.next());
    return () => void listening.then((listener) => listener.remove());
  }).pipe(share());
}
