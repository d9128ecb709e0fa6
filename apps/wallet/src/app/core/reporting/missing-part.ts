import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { TranslateService } from '@ngx-translate/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { environment } from '../../../environments/environment';
import { isPageKept } from '../helpers/keep-page';

/** What the browsers say of an `import()` whose file can't be loaded, and Angular of such a `@defer`. */
const missing = /dynamically imported module|importing a module script|NG0750/i;

/** Whether the error handler will offer to load the web page anew: whoever catches such an error should pass it on. */
export const isMissingPart = (error: unknown): boolean =>
  environment.appType === 'web' &&
  [error, (error as Error | undefined)?.cause].some((each) => missing.test(String(each)));

/**
 * Tells the visitor of the web edition that a part of the page could not be loaded. Most browsers don't ask again for
 * such a file while the page is open, so "Try again" loads the page anew.
 */
@Injectable({ providedIn: 'root' })
export class MissingPart {
  private readonly router = inject(Router);
  private readonly toaster = inject(ToasterService);
  private readonly translate = inject(TranslateService);
  private isTold = false;

  tell(): void {
    if (this.isTold || !this.router.navigated) return; // `first-navigation.ts` tells why there is no page
    this.isTold = true;
    const button = (key: string, act?: () => void) => ({
      text: this.translate.instant(key) as string,
      handler: () => {
        this.isTold = false;
        act?.();
      },
    });
    const reload = () => isPageKept() || location.reload();
    this.toaster.alert({
      header: 'CertificateInfos.view.notLoaded',
      message: 'Generic.checkConnection',
      backdropDismiss: false, // a press of back is a step in the history, which would stop the reload
      buttons: isPageKept()
        ? [button('ZerlinAction.Ok')]
        : [button('ZerlinAction.Cancel'), button('Generic.tryAgain', reload)],
    });
  }
}
