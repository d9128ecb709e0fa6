import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { EMPTY, startWith, switchMap, type Observable } from 'rxjs';
import { pathOf } from '../../core/platform/app-urls';
import { NavigationService } from '../../core/platform/navigation.service';

/**
 * Subscribes to `read` at each entry of the page at `url` and at each `$retry`, and unsubscribes when the page is left.
 * It follows the router: Ionic's page hooks don't reach a tab's page when a page outside the tabs covers it.
 */
export function whileShown<Value>(
  url: string,
  read: () => Observable<Value>,
  $retry: Observable<void> = EMPTY,
): Observable<Value> {
  const router = inject(Router);
  const path = router.serializeUrl(router.parseUrl(url)); // the router leaves some characters unescaped
  return inject(NavigationService).currentRoute.pipe(
    switchMap((current) => (pathOf(current) === path ? $retry.pipe(startWith(undefined), switchMap(read)) : EMPTY)),
  );
}
