import { Injectable, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { UserService } from '../../core/account/user.service';
import { Dialogs } from '../../core/ui/dialogs';
import { SessionService } from './session.service';

/** Asks for the PIN before protected pages and actions, unless the session is unlocked. */
@Injectable({ providedIn: 'root' })
export class IsAuthGuard {
  private readonly dialogs = inject(Dialogs);
  private readonly session = inject(SessionService);
  private readonly user = inject(UserService);
  private pinCodeModal?: Promise<void>;

  canActivate(): Promise<boolean> {
    return this.isAuth();
  }

  /**
   * Call it at every tap that hands out or replaces the recovery phrase, also on a page behind this guard. Resolves
   * false at once while another caller's PIN page is open.
   */
  async isAuth(): Promise<boolean> {
    if (!this.session.isAuth && !this.pinCodeModal) {
      this.pinCodeModal = this.presentModalAndWaitAuth().finally(() => (this.pinCodeModal = undefined));
      await this.pinCodeModal;
    }
    return this.session.isAuth;
  }

  /** False for a wallet without a PIN. */
  async isLocked(): Promise<boolean> {
    return !this.session.isAuth && firstValueFrom(this.user.hasPinCode).catch(() => true); // the PIN page tells of a failure
  }

  /** Asks for the PIN, but nobody to choose one. Waits for another caller's PIN page, and asks again if that was closed. */
  async unlock(): Promise<boolean> {
    if (!(await this.isLocked())) return true;
    while (this.pinCodeModal) await this.pinCodeModal;
    return this.isAuth();
  }

  async presentModalAndWaitAuth(): Promise<void> {
    const { AuthPage } = await import('./pin/auth.page');
    await this.dialogs.modal(AuthPage, { cssClass: 'modal--full_screen' });
  }
}
