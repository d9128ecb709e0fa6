import { Injectable, inject, type Type } from '@angular/core';
import type { DialogRef, InputsOf } from '@zerlinprivate/wallet-shared-components/frame';
import { Subject, filter, merge, type Observable } from 'rxjs';
import { Dialogs, type DialogOptions } from '../../../core/ui/dialogs';
import { IsAuthGuard } from '../../unlock/is-auth.guard';
import { Tally } from './tally';

/** With more of them on top of each other, an app could lock the user out of the wallet. */
const mostModals = 10;

/** Of one app's questions, within `patience`. An honest app may ask up to three times again after a wrong tap. */
const mostRefusals = 4;
/** In ms. */
const patience = 5 * 60_000;

/** An app that asks the user something. */
export interface AskingApp {
  /** The topic of the code by which the user has connected it. */
  code: string;
  /** Emits when the app no longer waits for an answer. */
  $ended: Observable<unknown>;
  /** Ends its session, also while offline. */
  disconnect(): Promise<void>;
}

interface Site {
  website?: string;
  isVerified?: boolean;
}

/** Opens the modals of connected apps. Both versions of WalletConnect share the limits. */
@Injectable({ providedIn: 'root' })
export class AppModals {
  private readonly dialogs = inject(Dialogs);
  private readonly guard = inject(IsAuthGuard);
  private openModals = 0;
  private readonly refusals = new Tally(patience);
  private readonly notices = new Tally(patience);
  private readonly $disconnected = new Subject<string>();

  /**
   * Only its buttons answer a question. It closes, as refused, when the app that asked no longer waits. An app that the
   * user refuses again and again loses its session, and asks nothing more.
   */
  async ask<C extends { dialog: DialogRef<boolean> }>(
    component: Type<C>,
    inputs: InputsOf<C> & Site,
    { code, $ended, disconnect }: AskingApp,
  ): Promise<boolean> {
    if (this.refusals.of(code) >= mostRefusals) return false;
    if (this.openModals >= mostModals) throw new Error('The wallet has too many open requests');
    const closeOn = merge($ended, this.$disconnected.pipe(filter((it) => it === code)));
    const answer = await this.open(component, { inputs, closeOn });
    if (answer) this.refusals.clear(code);
    // Undefined is no refusal: something else than the user has closed the question.
    if (answer === false && this.refusals.add(code) === mostRefusals) {
      this.$disconnected.next(code);
      const report = (error: unknown): void => console.warn('[WalletConnect] An app was not disconnected', error);
      disconnect().catch(report);
      this.tellDisconnected(inputs).catch(report);
    }
    return answer === true;
  }

  /** Asks for what is done with the wallet's key. Somebody else may hold the phone, so the PIN is asked for, too. */
  async askOwner<C extends { dialog: DialogRef<boolean> }>(
    component: Type<C>,
    inputs: InputsOf<C> & Site,
    app: AskingApp,
  ): Promise<boolean> {
    return (await this.ask(component, inputs, app)) && !!(await this.guard.unlock());
  }

  /**
   * Shows a notice, unless too many modals are open. `causedBy` is the app behind one that follows no consent: it could
   * go on for ever, too.
   */
  async tell<C>(component: Type<C>, options: DialogOptions<NoInfer<C>>, causedBy?: AskingApp): Promise<void> {
    if (causedBy && this.notices.add(causedBy.code) > mostRefusals) return;
    if (this.openModals < mostModals) await this.open(component, options);
  }

  private async tellDisconnected({ website, isVerified }: Site): Promise<void> {
    const { WalletErrorModalComponent } = await import('./wallet-error-modal.component');
    const texts = { customTitle: 'WalletConnect.compatible.label', customMsg: 'WalletConnect.error.keptAsking' };
    await this.open(WalletErrorModalComponent, { inputs: { website, isVerified, ...texts } });
  }

  private async open<C>(component: Type<C>, options: DialogOptions<NoInfer<C>>): Promise<unknown> {
    this.openModals++;
    try {
      const frame = { cssClass: 'modal-wallet-connect-style', backdropDismiss: false, staysOpen: true };
      return await this.dialogs.modal(component, { ...frame, ...options });
    } finally {
      this.openModals--;
    }
  }
}
