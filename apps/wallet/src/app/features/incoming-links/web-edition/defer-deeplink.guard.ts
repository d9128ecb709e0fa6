import { Injectable, inject } from '@angular/core';
import type { Route } from '@angular/router';
import { TranslateService } from '@ngx-translate/core';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { firstValueFrom } from 'rxjs';
import { WhatPlatformService } from '../../../core/platform/what-platform.service';
import { BranchService } from '../branch.service';
import { AppRedirectService } from './app-redirect.service';

/** In the web edition, redirects to the same page in the app. The route's data gives the link's preview texts. */
@Injectable({ providedIn: 'root' })
export class DeferDeeplinkGuard {
  private readonly branch = inject(BranchService);
  private readonly loader = inject(LoaderService);
  private readonly translate = inject(TranslateService);
  private readonly appRedirect = inject(AppRedirectService);
  private readonly whatPlatform = inject(WhatPlatformService);

  async canLoad({ data }: Route): Promise<boolean> {
    if (!this.whatPlatform.isPWA()) return true;
    this.loader.showLoader(); // stays up until the browser has left the page
    const preview = new URLSearchParams({
      $og_title: await this.text(data?.['title']),
      $og_description: await this.text(data?.['description']),
    });
    const address = new URL(this.appRedirect.address);
    address.search += `${address.search && '&'}${preview}`;
    return this.appRedirect.leaveFor(this.branch.fetchGenericDeeplink(address.href));
  }

  private text(key: string): Promise<string> {
    return firstValueFrom(this.translate.get(key));
  }
}
