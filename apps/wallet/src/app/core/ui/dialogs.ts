import { Injectable, inject, type Type } from '@angular/core';
import { Router } from '@angular/router';
import { TranslateService } from '@ngx-translate/core';
import { injectLazily, type DialogRef, type InputsOf } from '@zerlinprivate/wallet-shared-components/frame';
import type { Observable } from 'rxjs';
import { firstScreenShown } from '../platform/first-screen';
import type { OverlayControllers } from './overlay-controllers';

/** Undefined when the user closed the dialog by its backdrop, the Escape key or Android's back key. */
type AnswerOf<C> = (C extends { dialog: DialogRef<infer Answer> } ? Answer : never) | undefined;

interface OverlayOptions {
  cssClass?: string;
  /** False makes the dialog's own buttons the only way to close it. */
  backdropDismiss?: boolean;
}

export interface DialogOptions<C> extends OverlayOptions {
  inputs?: InputsOf<C>;
  /** False leaves the page behind the dialog undimmed. */
  showBackdrop?: boolean;
  /**
   * Resolves when the closing animation starts, not when it has ended. A dialog opened in between loses the focus, and
   * scrolls to its first button.
   */
  resolveEarly?: boolean;
  /** Closes the dialog, without an answer, when it emits. */
  closeOn?: Observable<unknown>;
}

export interface PopoverOptions<C> extends DialogOptions<C> {
  /** The tap at whose target the popover opens. Without it, it opens in the middle. */
  event?: Event;
}

/** Each text is a translation key or a ready text. */
export interface Question extends OverlayOptions {
  header?: string;
  message: string;
  yes?: string;
  no?: string;
}

/** Opens modals and popovers, and asks yes-or-no questions. Each call resolves with the answer once it is closed. */
@Injectable({ providedIn: 'root' })
export class Dialogs {
  private readonly controllers = injectLazily(
    () => import('./overlay-controllers').then((m) => m.OverlayControllers),
    firstScreenShown(inject(Router)),
  );
  private readonly translate = inject(TranslateService);

  async modal<C>(component: Type<C>, options: DialogOptions<NoInfer<C>> = {}): Promise<AnswerOf<C>> {
    return open((await this.controllers()).modals, component, options);
  }

  async popover<C>(component: Type<C>, options: PopoverOptions<NoInfer<C>> = {}): Promise<AnswerOf<C>> {
    return open((await this.controllers()).popovers, component, options);
  }

  /** True only for the "yes" button. */
  async confirm(question: Question): Promise<boolean> {
    const { header, message, yes = 'ZerlinAction.Ok', no = 'ZerlinAction.Cancel', ...options } = question;
    const text = (key: string): string => this.translate.instant(key) as string;
    const { alerts } = await this.controllers();
    const alert = await alerts.create({
      ...options,
      header: header && text(header),
      message: text(message),
      buttons: [
        { text: text(no), role: 'cancel' },
        { text: text(yes), role: 'confirm' },
      ],
    });
    const [{ role }] = await Promise.all([alert.onDidDismiss(), alert.present()]);
    return role === 'confirm';
  }
}

async function open<C>(
  controller: OverlayControllers['modals' | 'popovers'],
  component: Type<C>,
  { inputs, resolveEarly, closeOn, ...options }: DialogOptions<C>,
): Promise<AnswerOf<C>> {
  const dialog = await controller.create({ ...options, component, componentProps: inputs });
  // Listen first: a component may close its dialog while that is still opening.
  const closed = resolveEarly ? dialog.onWillDismiss() : dialog.onDidDismiss();
  const presented = dialog.present();
  // If `closeOn` emits while the dialog is still opening, close it once it is open.
  const closing = closeOn?.subscribe(() => void presented.then(() => dialog.dismiss()));
  await presented;
  return (await closed.finally(() => closing?.unsubscribe())).data as AnswerOf<C>;
}
