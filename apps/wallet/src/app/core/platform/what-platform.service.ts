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

  /** Whether this is the web edition, on any device. */
  isPWA(): boolean {
    return environment.appType === 'web';
  }

  /** Whether the app runs in a browser, without the native plugins. */
  shouldBeMock(): boolean {
    return !isInNativeShell();
  }
}
