import { Injectable, inject } from '@angular/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { BranchService } from '../providers/branch-service/branch.service';
import { WhatPlatformService } from '../providers/what-platform-service/what-platform.service';
import { WayToTheApp } from './way-to-the-app';

/** The web edition shows certificates: who comes without one wants the app. */
@Injectable({ providedIn: 'root' })
export class LandingPathIsNotEmptyGuard {
  private readonly branch = inject(BranchService);
  private readonly toaster = inject(ToasterService);
  private readonly way = inject(WayToTheApp);
  private readonly whatPlatform = inject(WhatPlatformService);

  async canActivate(): Promise<boolean> {
    const { address } = this.way;
    if (!this.whatPlatform.isPWA() || new URL(address).pathname !== '/') return true;
    if (!(await this.way.take(this.branch.fetchGenericDeeplink(address)))) {
      this.toaster.toastMessage('Error.GenericMessage');
    }
    return false;
  }
}
