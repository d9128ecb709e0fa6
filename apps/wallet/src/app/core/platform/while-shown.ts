import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { EMPTY, startWith, switchMap, type Observable } from 'rxjs';
import { NavigationService } from './navigation.service';

/** Subscribes to `read` at each entry of the page at `url` and at each `$retry`, and unsubscribes when it is left. */
export function whileShown<Value>(
  url: string,
  read: () => Observable<Value>,
  $retry: Observable<unknown> = EMPTY,
): Observable<Value> {
  const router = inject(Router);
  const path = router.serializeUrl(router.parseUrl(url)); // the router leaves some characters unescaped
  return inject(NavigationService)
    .isShown(path)
    .pipe(switchMap((isShown) => (isShown ? $retry.pipe(startWith(undefined), switchMap(read)) : EMPTY)));
}
