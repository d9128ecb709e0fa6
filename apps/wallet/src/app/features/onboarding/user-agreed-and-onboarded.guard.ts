import { Injectable, inject } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { firstValueFrom } from 'rxjs';
import { environment } from '../../../environments/environment';
import { UserService } from '../../core/account/user.service';

/** In the edition for China, asks for the agreement to the terms before anything else. */
@Injectable({ providedIn: 'root' })
export class UserAgreedAndOnboardedGuard {
  private readonly modals = inject(ModalController);
  private readonly user = inject(UserService);
  private privacyModal?: Promise<void>;

  canActivate(): Promise<true> {
    return this.hasAgreed();
  }

  async hasAgreed(): Promise<true> {
    if (!environment.isBaidu || (await firstValueFrom(this.user.hasAgreePrivacyPolicy.getOnce()))) return true;
    if (!this.privacyModal) {
      this.privacyModal = this.presentUserAgreementModal().finally(() => (this.privacyModal = undefined));
      await this.privacyModal;
    }
    return true;
  }

  async presentUserAgreementModal(): Promise<void> {
    const { PrivacyPolicyPopover } = await import('./consent/privacy-policy-popover.component');
    const modal = await this.modals.create({
      component: PrivacyPolicyPopover,
      cssClass: 'auto-height middle light-round',
      backdropDismiss: false,
    });
    await modal.present();
    await modal.onWillDismiss();
  }
}
