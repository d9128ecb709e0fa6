import { Injectable, inject } from '@angular/core';
import { WhatPlatformService } from '../../../core/platform/what-platform.service';

/** Keeps the web edition out of the pages of the app. */
@Injectable({ providedIn: 'root' })
export class IsNotPWAGuard {
  private readonly whatPlatform = inject(WhatPlatformService);

  canActivate(): boolean {
    return !this.whatPlatform.isPWA();
  }
}
