import { Injectable, inject } from '@angular/core';
import { Dialogs } from '../../core/ui/dialogs';
import { SessionService } from './session.service';

/** Asks for the PIN before pages and actions that are the owner's alone. */
@Injectable({ providedIn: 'root' })
export class IsAuthGuard {
  private readonly dialogs = inject(Dialogs);
  private readonly session = inject(SessionService);
  private pinCodeModal?: Promise<void>;

  canActivate(): Promise<boolean> {
    return this.isAuth();
  }

  /** Who asks while somebody else's PIN page is open gets a no. */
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
