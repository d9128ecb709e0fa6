import { InjectionToken, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { debounceTime, filter, fromEvent, merge, type Observable } from 'rxjs';

/** Emits when what has failed may work again. An app that knows better when its user returns provides its own. */
export const Reconnections = new InjectionToken<Observable<unknown>>('Reconnections', {
  factory: () => {
    const $seen = fromEvent(document, 'visibilitychange').pipe(filter(() => !document.hidden));
    return merge(fromEvent(window, 'online'), $seen);
  },
});

/** Milliseconds after the user's return by which the requests have failed that a sleep of the phone has cut off. */
export const lateFailures = 5000;

/** Lets a component or directive try again what has failed, or fails soon. */
export function onReconnection(retry: () => void): void {
  const $connected = inject(Reconnections);
  merge($connected, $connected.pipe(debounceTime(lateFailures)))
    .pipe(takeUntilDestroyed())
    .subscribe(retry);
}
