import { Injectable, inject } from '@angular/core';
import { App } from '@capacitor/app';
import type { PluginListenerHandle } from '@capacitor/core';
import { Observable, fromEvent, merge, share } from 'rxjs';

/** Tells when the app, or in a browser its tab, leaves the foreground and returns to it. */
@Injectable({ providedIn: 'root' })
export class AppResume {
  // Not Ionic's `Platform.resume`: Android does not fire that without Cordova.
  readonly $resume = fromListener((emit) => App.addListener('resume', emit));
  /** Android also pauses the app while it shows a permission prompt. */
  readonly $pause = fromListener((emit) => App.addListener('pause', emit));
  /** After a resume, and on an iPhone also each time that a question of the system closes. */
  readonly $active = fromListener((emit) => App.addListener('appStateChange', ({ isActive }) => isActive && emit()));
}

/** Emits when what has failed may work again: the phone is online again, or the user returns to the app. */
export const reconnections = (): Observable<unknown> => merge(fromEvent(window, 'online'), inject(AppResume).$resume);

function fromListener(listen: (emit: () => void) => Promise<PluginListenerHandle>): Observable<void> {
  return new Observable<void>((subscriber) => {
    const listening = listen(() => subscriber.next());
    return () => void listening.then((listener) => listener.remove());
  }).pipe(share());
}
