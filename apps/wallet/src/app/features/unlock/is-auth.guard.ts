import { Injectable, inject } from '@angular/core';
import { Dialogs } from '../../core/ui/dialogs';
import { SessionService } from './session.service';

/** Asks for the PIN before protected pages and actions, unless the session is unlocked. */
@Injectable({ providedIn: 'root' })
export class IsAuthGuard {
  private readonly dialogs = inject(Dialogs);
  private readonly session = inject(SessionService);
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

  async presentModalAndWaitAuth(): Promise<void> {
    const { AuthPage } = await import('./pin/auth.page');
    await this.dialogs.modal(AuthPage, { cssClass: 'modal--full_screen' });
  }
}
