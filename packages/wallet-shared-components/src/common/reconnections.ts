import { InjectionToken, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter, fromEvent, merge, type Observable } from 'rxjs';

/** Emits when what has failed may work again. An app that knows better when its user returns provides its own. */
export const Reconnections = new InjectionToken<Observable<unknown>>('Reconnections', {
  factory: () => {
    const $seen = fromEvent(document, 'visibilitychange').pipe(filter(() => !document.hidden));
    return merge(fromEvent(window, 'online'), $seen);
  },
});

/** Lets a component or directive try again what has failed. */
export function onReconnection(retry: () => void): void {
  inject(Reconnections).pipe(takeUntilDestroyed()).subscribe(retry);
}
