import { Injectable, inject } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { SessionService } from './session.service';

/** Asks for the PIN before pages and actions that are the owner's alone. */
@Injectable({ providedIn: 'root' })
export class IsAuthGuard {
  private readonly modals = inject(ModalController);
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
    const modal = await this.modals.create({ component: AuthPage, cssClass: 'modal--full_screen' });
    await modal.present();
    await modal.onDidDismiss();
  }
}
