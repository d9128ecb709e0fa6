import { Injectable, inject } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { firstValueFrom } from 'rxjs';
import { UserService } from '../../core/account/user.service';
import { FeatureFlipService } from '../../core/platform/feature-flip.service';

/** For demonstrations: a login that anybody passes, once per run. */
@Injectable({ providedIn: 'root' })
export class FakeLoginGuard {
  private readonly featureFlips = inject(FeatureFlipService);
  private readonly modals = inject(ModalController);
  private readonly user = inject(UserService);
  private fakeLoginModal?: Promise<void>;

  canActivate(): Promise<true> {
    return this.isLoggedIn();
  }

  async isLoggedIn(): Promise<true> {
    if ((await firstValueFrom(this.featureFlips.$isFeatureFlipOnce('fakeLogin'))) && !this.user.hasFakeLoggedIn) {
      if (!this.fakeLoginModal) {
        this.fakeLoginModal = this.presentModalAndWaitLogin().finally(() => (this.fakeLoginModal = undefined));
        await this.fakeLoginModal;
      }
      this.user.hasFakeLoggedIn = true;
    }
    return true;
  }

  async presentModalAndWaitLogin(): Promise<void> {
    const { FakeLoginPage } = await import('./fake-login/fake-login.page');
    const modal = await this.modals.create({ component: FakeLoginPage, cssClass: 'modal--full_screen' });
    await modal.present();
    await modal.onDidDismiss();
  }
}
