import { Injectable, inject, type Type } from '@angular/core';
import {
  LoaderService,
  ToasterService,
  type DialogRef,
  type InputsOf,
} from '@zerlinprivate/wallet-shared-components/frame';
import { Subject, filter, merge, type Observable } from 'rxjs';
import { repeatAfterSleep } from '../../../core/helpers/repeat-after-sleep';
import { Dialogs, type DialogOptions } from '../../../core/ui/dialogs';
import { IsAuthGuard } from '../../unlock/is-auth.guard';
import { Ending, OwnerConsent } from '../../unlock/owner-consent';
import { Tally } from './tally';

/** With more of them on top of each other, an app could lock the user out of the wallet. */
const mostModals = 10;

/** How many refusals within `tallyTime` end a session. An honest app may ask three times again after a wrong tap. */
const mostRefusals = 4;
/** In ms. */
const tallyTime = 5 * 60_000;
/** In ms. An app that ends its question and asks again within this time does not let the user refuse. */
const atOnce = 60_000;

/** In ms, before the user learns that an app does not know of the consent. */
const deliveryTimeout = 4000;
const unconfirmed = 'wallet-connect-unconfirmed';

/** An app that asks the user something. */
export interface AskingApp {
  /** The topic of the code by which the user has connected it. */
  code: string;
  /** The host of its site. */
  website: string;
  /** Emits when the app no longer waits for an answer. */
  $ended: Observable<unknown>;
  /** Ends its session, also while offline. */
  disconnect(): Promise<void>;
}

/** Opens the modals of connected apps. Both versions of WalletConnect share the limits. */
@Injectable({ providedIn: 'root' })
export class AppModals {
  private readonly consent = inject(OwnerConsent);
  private readonly dialogs = inject(Dialogs);
  private readonly guard = inject(IsAuthGuard);
  private readonly loader = inject(LoaderService);
  private readonly toaster = inject(ToasterService);
  /** Includes the questions that wait for the PIN. */
  private openModals = 0;
  private readonly refusals = new Tally(tallyTime);
  /** The questions that their app has ended before the user did. */
  private readonly withdrawals = new Tally(atOnce);
  private readonly notices = new Tally(tallyTime);
  private readonly $disconnected = new Subject<string>();

  /** For what needs no PIN. */
  ask<C extends { dialog: DialogRef<boolean> }>(
    component: Type<C>,
    inputs: InputsOf<C>,
    app: AskingApp,
  ): Promise<boolean> {
    return this.isAllowed(app, (closeOn) => this.openAfterPinPage(component, { inputs, closeOn }));
  }

  /**
   * For what is done with the wallet's key. The PIN comes first, as somebody else may hold the phone. `readInputs` is
   * called after it, and again after a sleep or when the question comes again, so that a price is up to date.
   */
  askOwner<C extends { dialog: DialogRef<boolean> }>(
    component: Type<C>,
    readInputs: () => Promise<InputsOf<C>>,
    app: AskingApp,
  ): Promise<boolean> {
    return this.isAllowed(app, async (whileAsked) => {
      const needsPin = await this.guard.isLocked();
      const read = () => repeatAfterSleep(readInputs);
      const question = async (closeOn: Observable<unknown>): Promise<boolean | undefined> => {
        // Whoever has entered the PIN sees that something follows.
        const inputs = await (needsPin ? this.loader.untilBack(read) : read());
        return !!inputs && this.open(component, { inputs, closeOn });
      };
      return this.consent.ask(question, { purpose: 'Pin.appAsks', closeOn: whileAsked, staysOpen: true });
    });
  }

  /**
   * Shows a notice, unless too many modals are open. If the user has not agreed to what led to the notice, pass the app
   * as `causedBy`: it could go on for ever, so its notices are limited.
   */
  async tell<C>(component: Type<C>, options: DialogOptions<NoInfer<C>>, causedBy?: AskingApp): Promise<void> {
    if (causedBy && this.notices.add(causedBy.code) > mostRefusals) return;
    if (this.openModals < mostModals) await this.count(() => this.openAfterPinPage(component, options));
  }

  /**
   * Tells the user if it takes long until an app has what the user has agreed to. A failure after that is no news: the
   * app still does not have it.
   */
  async tellWhileUnconfirmed(delivery: Promise<unknown>): Promise<void> {
    let isTold = false;
    const timer = setTimeout(() => {
      isTold = true;
      this.toaster.show({ id: unconfirmed, message: 'WalletConnect.connected.unconfirmed', duration: 10_000 });
    }, deliveryTimeout);
    try {
      await delivery;
    } catch (error) {
      if (!isTold) throw error;
      console.warn('[WalletConnect] An app got no answer', error);
    } finally {
      clearTimeout(timer);
      if (isTold) this.toaster.dismiss(unconfirmed);
    }
  }

  /**
   * Whether the user agrees. The question closes, as refused, when the app that asked no longer waits. An app that the
   * user refuses again and again loses its session, and asks nothing more. It can't avoid that by ending its questions
   * before the user does: if it asks again at once, they count as refused.
   */
  private async isAllowed(
    app: AskingApp,
    question: (closeOn: Observable<unknown>) => Promise<boolean | undefined>,
  ): Promise<boolean> {
    const { code, $ended } = app;
    if (this.withdrawals.of(code)) {
      this.withdrawals.clear(code);
      this.addRefusal(app);
    }
    if (this.refusals.of(code) >= mostRefusals) return false;
    if (this.openModals >= mostModals) throw new Error('The wallet has too many open requests');
    const end = new Ending(merge($ended, this.$disconnected.pipe(filter((it) => it === code))));
    const answer = await this.count(() => question(end))
      .catch((error: unknown) => {
        if (!end.isOver) throw error;
        return undefined; // the user need not hear of a question that nobody waits for
      })
      .finally(() => end.stop());
    if (answer) this.refusals.clear(code);
    if (answer === false) this.addRefusal(app);
    // Note that the app has ended its question. One that the wallet has closed by itself says nothing of the app.
    if (answer === undefined && end.isOver) this.withdrawals.add(code);
    return answer === true;
  }

  private addRefusal({ code, website, disconnect }: AskingApp): void {
    if (this.refusals.add(code) !== mostRefusals) return;
    this.$disconnected.next(code);
    const report = (error: unknown): void => console.warn('[WalletConnect] An app was not disconnected', error);
    disconnect().catch(report);
    this.tellDisconnected(website).catch(report);
  }

  private async tellDisconnected(website: string): Promise<void> {
    const { WalletErrorModalComponent } = await import('./wallet-error-modal.component');
    const texts = { customTitle: 'WalletConnect.compatible.label', customMsg: 'WalletConnect.error.keptAsking' };
    await this.openAfterPinPage(WalletErrorModalComponent, { inputs: { website, ...texts } });
  }

  private async count<T>(work: () => Promise<T>): Promise<T> {
    this.openModals++;
    return work().finally(() => this.openModals--);
  }

  private async openAfterPinPage<C>(component: Type<C>, options: DialogOptions<NoInfer<C>>) {
    await this.guard.pinPageClosed();
    return this.open(component, options);
  }

  private open<C>(component: Type<C>, options: DialogOptions<NoInfer<C>>) {
    const frame = { cssClass: 'modal-wallet-connect-style', backdropDismiss: false, staysOpen: true };
    return this.dialogs.modal(component, { ...frame, ...options });
  }
}
