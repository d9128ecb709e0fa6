import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { TranslateService } from '@ngx-translate/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { filter } from 'rxjs';
import { isPageKept } from '../core/helpers/keep-page';
import { SentryErrorHandler } from '../core/reporting/sentry-error-handler';

/**
 * Tells the visitor of the web edition when a part of the page could not be loaded. Most browsers don't ask again for
 * such a file while the page is open, so "Try again" loads the page anew.
 */
export function tellOfMissingParts(): void {
  const [router, toaster, translate] = [inject(Router), inject(ToasterService), inject(TranslateService)];
  let isTold = false;
  let isReloadWanted = false;
  const close = () => void (isTold = isReloadWanted = false);
  /** Keeps the alert open until the server answers: offline, the browser's own page would replace this one. */
  const reload = (): false => {
    isReloadWanted = true;
    isTold = !!document.querySelector('ion-alert'); // the browser's own dialog, its substitute, never stays open
    const answer = fetch(document.baseURI, { method: 'HEAD', cache: 'no-store' }).catch(() => undefined);
    void answer.then((isReachable) => {
      if (isReachable && isReloadWanted && !isPageKept()) location.reload(); // the visitor may have cancelled meanwhile
    });
    return false;
  };
  const button = (key: string, handler: () => undefined | false) => ({
    text: translate.instant(key) as string,
    handler,
  });
  inject(SentryErrorHandler)
    .$missingPart.pipe(filter(() => !isTold && router.navigated)) // `first-navigation.ts` tells why there is no page
    .subscribe(() => {
      isTold = true;
      toaster.alert({
        header: 'CertificateInfos.view.notLoaded',
        message: 'Generic.checkConnection',
        backdropDismiss: false, // a press of back is a step in the history, which would stop the reload
        buttons: isPageKept()
          ? [button('ZerlinAction.Ok', close)]
          : [{ ...button('ZerlinAction.Cancel', close), role: 'cancel' }, button('Generic.tryAgain', reload)],
      });
    });
}
