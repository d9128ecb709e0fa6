import { Injectable, inject } from '@angular/core';
import type { ActivatedRouteSnapshot } from '@angular/router';
import { Platform } from '@ionic/angular/platform';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import type { Observable } from 'rxjs';
import { getWcLinkFromDeeplink } from '../helpers/wallet-connect-link';
import { BranchService, type DeepLink } from '../providers/branch-service/branch.service';
import { EventLoggerService } from '../providers/event-logger-service/event-logger.service';
import { WhatPlatformService } from '../providers/what-platform-service/what-platform.service';
import { WayToTheApp } from './way-to-the-app';

/** Sends some visitors of a certificate's page straight on to the app. */
@Injectable({ providedIn: 'root' })
export class SkipPWAGuard {
  private readonly branch = inject(BranchService);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly loader = inject(LoaderService);
  private readonly platform = inject(Platform);
  private readonly way = inject(WayToTheApp);
  private readonly whatPlatform = inject(WhatPlatformService);

  /** The loader stays up: the page that opens takes it down, and so does leaving. */
  async canActivate({ paramMap, queryParamMap }: ActivatedRouteSnapshot): Promise<boolean> {
    this.loader.showLoader();
    if (!this.whatPlatform.isPWA()) return true;
    const { address } = this.way;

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
    if (await this.way.take(link, { replace: true })) return false;
    this.loader.dismiss();
    return true;
  }
}
