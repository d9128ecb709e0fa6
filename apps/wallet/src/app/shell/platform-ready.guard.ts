import { Injectable, inject } from '@angular/core';
import { Platform } from '@ionic/angular/platform';

/** Shows nothing before the phone's facilities are there. */
@Injectable({ providedIn: 'root' })
export class PlatformReadyGuard {
  private readonly platform = inject(Platform);

  async canActivate(): Promise<true> {
    await this.platform.ready();
    return true;
  }
}
