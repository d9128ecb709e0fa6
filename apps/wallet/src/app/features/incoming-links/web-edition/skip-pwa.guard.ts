import { Injectable, inject } from '@angular/core';
import type { ActivatedRouteSnapshot } from '@angular/router';
import { Platform } from '@ionic/angular/platform';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import type { Observable } from 'rxjs';
import { WhatPlatformService } from '../../../core/platform/what-platform.service';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { getWcLinkFromDeeplink } from '../../dapps/wallet-connect-link';
import { BranchService, type DeepLink } from '../branch.service';
import { AppRedirectService } from './app-redirect.service';

/** Sends some visitors of a certificate's page straight on to the app. */
@Injectable({ providedIn: 'root' })
export class SkipPWAGuard {
  private readonly branch = inject(BranchService);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly loader = inject(LoaderService);
  private readonly platform = inject(Platform);
  private readonly appRedirect = inject(AppRedirectService);
  private readonly whatPlatform = inject(WhatPlatformService);

  /** The loader stays up: the page that opens takes it down, and so does leaving. */
  async canActivate({ paramMap, queryParamMap }: ActivatedRouteSnapshot): Promise<boolean> {
    this.loader.showLoader();
    if (!this.whatPlatform.isPWA()) return true;
    const { address } = this.appRedirect;

    if (getWcLinkFromDeeplink(address)) {
      return this.leaveFor(this.branch.fetchGenericDeeplink(address));
    }
    const certificate = paramMap.get('certificateIdAndpassphrase');
    if (certificate && queryParamMap.has('s') && !this.platform.is('desktop')) {
      this.eventLogger.logEvent('deeplinkFront_SkipPWA', { certificateId: certificate.split(',')[0] });
      await this.eventLogger.sendBeforeLeaving();
      return this.leaveFor(this.branch.fetchDeepLinkForPassport(address, 'mainnet'));
    }
    return true;
  }

  /** Whether the page is to open after all, for want of a way to the app. */
  private async leaveFor(link: Observable<DeepLink>): Promise<boolean> {
    if (await this.appRedirect.follow(link, { replace: true })) return false;
    this.loader.dismiss();
    return true;
  }
}
