/*
 * Holds a navigation back behind a full-screen fake login if the feature flip is on and the login
 * has not been shown. The result can only be true, so the guard may delay a navigation but has no
 * answer for refusing it.
 */
import { Injectable, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { UserService } from '../../core/account/user.service';
import { FeatureFlipService } from '../../core/platform/feature-flip.service';
import { Dialogs } from '../../core/ui/dialogs';

/** For demonstrations: shows a fake login once per run. */
@Injectable({ providedIn: 'root' })
export class FakeLoginGuard {
  private readonly featureFlips = inject(FeatureFlipService);
  private readonly dialogs = inject(Dialogs);
  private readonly user = inject(UserService);
  private fakeLoginModal?: Promise<void>;

  canActivate(): Promise<true> {
    return this.isLoggedIn();
  }

  async isLoggedIn(): Promise<true> {
    if ((await firstValueFrom(this.featureFlips.$isFeatureFlipOnce('fakeLogin'))) && !this.user.hasFakeLoggedIn) {
      if (!this.fakeLoginModal) {
        // The field is cleared on failure too, so a modal that could not open doesn't stand in the
        // way of a later attempt.
        this.fakeLoginModal = this.presentModalAndWaitLogin().finally(() => (this.fakeLoginModal = undefined));
        await this.fakeLoginModal;
      }
      this.user.hasFakeLoggedIn = true;
    }
    return true;
  }

  async presentModalAndWaitLogin(): Promise<void> {
    // Imported on demand, which keeps the page out of the guard's own bundle.
    const { FakeLoginPage } = await import('./fake-login/fake-login.page');
    await this.dialogs.modal(FakeLoginPage, { cssClass: 'modal--full_screen', staysOpen: true });
  }
}
