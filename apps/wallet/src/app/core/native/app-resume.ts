import { Injectable } from '@angular/core';
import { App } from '@capacitor/app';
import { Observable, share } from 'rxjs';

/** Emits each time the app, or in a browser its tab, returns to the foreground. */
@Injectable({ providedIn: 'root' })
export class AppResume {
  // Not Ionic's `Platform.resume`: Android does not fire that without Cordova.
  readonly $resume = new Observable<void>((resumed) => {
    const listening = App.addListener('resume', () => resumed.next());
    return () => void listening.then((listener) => listener.remove());
  }).pipe(share());
}
