import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { WhatPlatformService } from '../../../core/platform/what-platform.service';
import { BranchService } from '../branch.service';
import { AppRedirectService } from './app-redirect.service';

/** Keeps the web edition out of the pages of the app, and redirects whoever opens a link to one of them to the app. */
@Injectable({ providedIn: 'root' })
export class IsNotPWAGuard {
  private readonly appRedirect = inject(AppRedirectService);
  private readonly branch = inject(BranchService);
  private readonly router = inject(Router);
  private readonly whatPlatform = inject(WhatPlatformService);

  async canActivate(): Promise<boolean> {
    if (!this.whatPlatform.isPWA()) return true;
    if (this.router.navigated) return false; // the passport stays open
    const { origin, pathname } = new URL(this.appRedirect.address);
    // Without the query, which can hold a recovery phrase.
    return this.appRedirect.leaveFor(this.branch.fetchGenericDeeplink(origin + pathname));
  }
}
