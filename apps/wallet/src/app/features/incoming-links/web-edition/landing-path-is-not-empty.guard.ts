import { Injectable, inject } from '@angular/core';
import { WhatPlatformService } from '../../../core/platform/what-platform.service';
import { BranchService } from '../branch.service';
import { AppRedirectService } from './app-redirect.service';

/** In the web edition, redirects a visitor without a certificate link to the app. */
@Injectable({ providedIn: 'root' })
export class LandingPathIsNotEmptyGuard {
  private readonly branch = inject(BranchService);
  private readonly appRedirect = inject(AppRedirectService);
  private readonly whatPlatform = inject(WhatPlatformService);

  async canActivate(): Promise<boolean> {
    const { address } = this.appRedirect;
    if (!this.whatPlatform.isPWA() || new URL(address).pathname !== '/') return true;
    return this.appRedirect.leaveFor(this.branch.fetchGenericDeeplink(address));
  }
}
