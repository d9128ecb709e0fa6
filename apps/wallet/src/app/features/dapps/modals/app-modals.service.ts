import { Injectable, inject, type Type } from '@angular/core';
import type { DialogRef, InputsOf } from '@zerlinprivate/wallet-shared-components/frame';
import type { Observable } from 'rxjs';
import { Dialogs, type DialogOptions } from '../../../core/ui/dialogs';
import { IsAuthGuard } from '../../unlock/is-auth.guard';

/** With more of them on top of each other, an app could lock the user out of the wallet. */
const mostModals = 10;

/** Opens the modals of connected apps. Both versions of WalletConnect share the limit. */
@Injectable({ providedIn: 'root' })
export class AppModals {
  private readonly dialogs = inject(Dialogs);
  private readonly guard = inject(IsAuthGuard);
  private openModals = 0;

  /** Only its buttons answer a question. It closes, as refused, when the app that asked no longer waits. */
  async ask<C extends { dialog: DialogRef<boolean> }>(
    component: Type<C>,
    inputs: InputsOf<C>,
    $ended: Observable<unknown>,
  ): Promise<boolean> {
    if (this.openModals >= mostModals) throw new Error('The wallet has too many open requests');
    return (await this.open(component, { inputs, closeOn: $ended })) === true;
  }

  /** Asks for what is done with the wallet's key. Somebody else may hold the phone, so the PIN is asked for, too. */
  async askOwner<C extends { dialog: DialogRef<boolean> }>(
    component: Type<C>,
    inputs: InputsOf<C>,
    $ended: Observable<unknown>,
  ): Promise<boolean> {
    return (await this.ask(component, inputs, $ended)) && this.guard.unlock();
  }

  /** Shows a notice, unless too many modals are open. */
  async tell<C>(component: Type<C>, options: DialogOptions<NoInfer<C>>): Promise<void> {
    if (this.openModals < mostModals) await this.open(component, options);
  }

  private async open<C>(component: Type<C>, options: DialogOptions<NoInfer<C>>): Promise<unknown> {
    this.openModals++;
    try {
      const frame = { cssClass: 'modal-wallet-connect-style', backdropDismiss: false };
      return await this.dialogs.modal(component, { ...frame, ...options });
    } finally {
      this.openModals--;
    }
  }
}
