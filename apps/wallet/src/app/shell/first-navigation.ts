import { DOCUMENT, inject } from '@angular/core';
import {
  NavigationCancel,
  NavigationCancellationCode,
  NavigationEnd,
  NavigationError,
  Router,
  type Event,
} from '@angular/router';
import { TranslateService } from '@ngx-translate/core';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { filter, firstValueFrom, switchMap, take, takeWhile } from 'rxjs';
import { collectionUrl } from '../core/platform/app-urls';
import { messageOfFailure } from '../core/platform/failures';
import { WhatPlatformService } from '../core/platform/what-platform.service';
import { NoWayToApp } from '../features/incoming-links/web-edition/app-redirect.service';
import { hideFirstPicture } from '../features/passport/product-detail/first-picture';

/**
 * When a guard refuses the first navigation, or no route matches it, there is no page to stay on and the screen would
 * stay blank. The web edition has no collection to open, so it offers to load again.
 */
export function recoverIfFirstNavigationFails(): void {
  if (inject(WhatPlatformService).isPWA()) return offerReloadAfterError();
  const router = inject(Router);
  router.events
    .pipe(
      takeWhile((event) => !(event instanceof NavigationEnd)),
      filter(isFailure),
      take(1), // no loop if the collection fails too
    )
    .subscribe(() => void router.navigateByUrl(collectionUrl, { replaceUrl: true }));
}

/** Not after a refusal: the guards of the web edition refuse when they redirect to the app. */
function offerReloadAfterError(): void {
  const [loader, toaster, translate] = [inject(LoaderService), inject(ToasterService), inject(TranslateService)];
  const document = inject(DOCUMENT);
  const { location } = document;
  const link = location.href; // the router resets the address after an error
  const { events } = inject(Router);
  events.pipe(filter(isFailure)).subscribe(() => {
    if (!loader.isVisible) hideFirstPicture(document); // it stays while the browser goes to the app
  });
  events
    .pipe(
      filter((event) => event instanceof NavigationError),
      switchMap(async ({ error }) => ({
        message: error instanceof NoWayToApp ? messageOfFailure(error.cause) : 'CertificateInfos.notExist',
        text: (await firstValueFrom(translate.get('Generic.tryAgain'))) as string,
      })),
    )
    .subscribe(({ message, text }) => {
      loader.dismiss();
      const buttons = [{ text, handler: () => location.replace(link) }];
      toaster.alert({ message, backdropDismiss: false, buttons });
    });
}

const isFailure = (event: Event): boolean =>
  event instanceof NavigationError ||
  (event instanceof NavigationCancel && event.code === NavigationCancellationCode.GuardRejected);
