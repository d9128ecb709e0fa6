/*
 * Lets a navigation pass at once unless isBaidu is set and the user has not agreed yet, in which
 * case it opens the consent dialog. The result can only be true, so the guard has no answer for
 * refusing a navigation.
 */
import { Injectable, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { environment } from '../../../environments/environment';
import { UserService } from '../../core/account/user.service';
import { Dialogs } from '../../core/ui/dialogs';

/** In the edition for China, asks for the agreement to the terms before anything else. */
@Injectable({ providedIn: 'root' })
export class UserAgreedAndOnboardedGuard {
  private readonly dialogs = inject(Dialogs);
  private readonly user = inject(UserService);
  private privacyModal?: Promise<void>;

  canActivate(): Promise<true> {
    return this.hasAgreed();
  }

  async hasAgreed(): Promise<true> {
    // The flag is tested first, so without it the stored consent isn't even read.
    if (!environment.isBaidu || (await firstValueFrom(this.user.hasAgreePrivacyPolicy.getOnce()))) return true;
    if (!this.privacyModal) {
      // Cleared on success and failure alike, so a dialog that failed to open can be asked for
      // again.
      this.privacyModal = this.presentUserAgreementModal().finally(() => (this.privacyModal = undefined));
      await this.privacyModal;
    }
    return true;
  }

  async presentUserAgreementModal(): Promise<void> {
    const { PrivacyPolicyPopover } = await import('./consent/privacy-policy-popover.component');
    // A tap beside the dialog doesn't dismiss it; PrivacyPolicyPopover closes itself after storing
    // the consent.
    await this.dialogs.modal(PrivacyPolicyPopover, {
      cssClass: 'auto-height middle',
      backdropDismiss: false,
      staysOpen: true,
      resolveEarly: true,
    });
  }
}
