import { Injectable, inject } from '@angular/core';
import { Platform } from '@ionic/angular/platform';
import { environment } from '../../../environments/environment';
import { isInNativeShell } from '../native/native-shell';

@Injectable({ providedIn: 'root' })
export class WhatPlatformService {
  private readonly platform = inject(Platform);

  isIOS(): boolean {
    return this.platform.is('ios');
  }

  /** Whether this is the web edition, on whatever device. */
  isPWA(): boolean {
    return environment.appType === 'web';
  }

  /** Whether the phone's facilities are missing, because the app runs in a browser. */
  shouldBeMock(): boolean {
    return !isInNativeShell();
  }
}
