import { inject } from '@angular/core';
import {
  NavigationCancel,
  NavigationCancellationCode,
  NavigationEnd,
  NavigationError,
  Router,
  type Event,
} from '@angular/router';
import { filter, take, takeWhile } from 'rxjs';
import { collectionUrl } from '../core/platform/app-urls';
import { WhatPlatformService } from '../core/platform/what-platform.service';

/**
 * When a guard refuses the first navigation, or no route matches it, there is no page to stay on and the screen would
 * stay blank. The web edition has no collection to open.
 */
export function openCollectionIfFirstNavigationFails(): void {
  if (inject(WhatPlatformService).isPWA()) return;
  const router = inject(Router);
  router.events
    .pipe(
      takeWhile((event) => !(event instanceof NavigationEnd)),
      filter(isFailure),
      take(1), // no loop if the collection fails too
    )
    .subscribe(() => void router.navigateByUrl(collectionUrl, { replaceUrl: true }));
}

const isFailure = (event: Event): boolean =>
  event instanceof NavigationError ||
  (event instanceof NavigationCancel && event.code === NavigationCancellationCode.GuardRejected);
