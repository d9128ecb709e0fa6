import { Injectable, inject } from '@angular/core';
import { Platform } from '@ionic/angular/platform';

/** Holds every navigation until the native plugins are ready. */
@Injectable({ providedIn: 'root' })
export class PlatformReadyGuard {
  private readonly platform = inject(Platform);

  async canActivate(): Promise<true> {
    await this.platform.ready();
    return true;
  }
}
