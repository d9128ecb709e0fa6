import { Injectable, inject } from '@angular/core';
import type { ActivatedRouteSnapshot } from '@angular/router';
import { Platform } from '@ionic/angular/platform';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import type { Observable } from 'rxjs';
import { ZerlinService, walletTimeout } from '../../../core/account/zerlin.service';
import { WhatPlatformService } from '../../../core/platform/what-platform.service';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { getWcLinkFromDeeplink } from '../../dapps/wallet-connect-link';
import { BranchService, type DeepLink } from '../branch.service';
import { AppRedirectService } from './app-redirect.service';

/** In the web edition, redirects WalletConnect links, and on phones links with `?s`, straight to the app. */
@Injectable({ providedIn: 'root' })
export class SkipPWAGuard {
  private readonly branch = inject(BranchService);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly loader = inject(LoaderService);
  private readonly platform = inject(Platform);
  private readonly appRedirect = inject(AppRedirectService);
  private readonly whatPlatform = inject(WhatPlatformService);
  private readonly zerlin = inject(ZerlinService);

  /** Leaves the loader up: the product page dismisses it, or the browser leaves the page. */
  async canActivate({ paramMap, queryParamMap }: ActivatedRouteSnapshot): Promise<boolean> {
    this.loader.showLoader();
    if (!this.whatPlatform.isPWA()) return true;
    const { address } = this.appRedirect;

    if (getWcLinkFromDeeplink(address)) {
      return this.redirectOrAllow(this.branch.fetchGenericDeeplink(address));
    }
    const certificate = paramMap.get('certificateIdAndpassphrase');
    if (certificate && queryParamMap.has('s') && !this.platform.is('desktop')) {
      this.eventLogger.logEvent('deeplinkFront_SkipPWA', { certificateId: certificate.split(',')[0] });
      await this.zerlin.waitForAddress(walletTimeout).catch(() => undefined); // analytics starts with it
      await this.eventLogger.sendBeforeLeaving();
      return this.redirectOrAllow(this.branch.fetchDeepLinkForPassport(this.appRedirect.passportLink, 'mainnet'));
    }
    return true;
  }

  /** Returns the guard's verdict: true, to show the page after all, if the redirect failed. */
  private async redirectOrAllow(link: Observable<DeepLink>): Promise<boolean> {
    try {
      await this.appRedirect.follow(link, { replace: true });
      return false;
    } catch (error) {
      console.warn('No link to the app', error);
      this.loader.dismiss();
      return true;
    }
  }
}
