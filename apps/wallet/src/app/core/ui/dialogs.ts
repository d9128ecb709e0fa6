import { Injectable, inject, type Type } from '@angular/core';
import { Router } from '@angular/router';
import { TranslateService } from '@ngx-translate/core';
import { injectLazily, type DialogRef, type InputsOf } from '@zerlinprivate/wallet-shared-components/frame';
import { firstValueFrom, type Observable } from 'rxjs';
import { firstScreenShown } from '../platform/first-screen';
import type { OverlayControllers } from './overlay-controllers';

/** Undefined when the user closed the dialog by its backdrop, the Escape key or Android's back key. */
type AnswerOf<C> = (C extends { dialog: DialogRef<infer Answer> } ? Answer : never) | undefined;

interface OverlayOptions {
  cssClass?: string;
  /** False makes the dialog's own buttons the only way to close it. */
  backdropDismiss?: boolean;
  /** Closes the dialog, without an answer, when it emits. */
  closeOn?: Observable<unknown>;
  /**
   * Resolves when the closing animation starts, not when it has ended. A dialog opened in between loses the focus, and
   * scrolls to its first button.
   */
  resolveEarly?: boolean;
}

export interface DialogOptions<C> extends OverlayOptions {
  inputs?: InputsOf<C>;
  /** False leaves the page behind the dialog undimmed. */
  showBackdrop?: boolean;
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

export interface Choice extends OverlayOptions {
  header?: string;
  message: string;
  /** The text of each answer's button. */
  answers: Record<string, string>;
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
  async confirm({ yes = 'ZerlinAction.Ok', no = 'ZerlinAction.Cancel', ...question }: Question): Promise<boolean> {
    return (await this.choose({ ...question, answers: { cancel: no, confirm: yes } })) === 'confirm';
  }

  /** Resolves with the answer whose button was tapped. */
  async choose(choice: Choice): Promise<string | undefined> {
    const { header = '', message, answers, closeOn, resolveEarly, ...options } = choice;
    const { alerts } = await this.controllers();
    const keys = [header, message, ...Object.values(answers)].filter(Boolean);
    // At the start of the app, the translations may still be loading.
    const texts = (await firstValueFrom(this.translate.get(keys))) as Record<string, string>;
    const alert = await alerts.create({
      ...options,
      header: texts[header],
      message: texts[message],
      buttons: Object.entries(answers).map(([role, key]) => ({ text: texts[key]!, role })),
    });
    const { role = '' } = await present(alert, { closeOn, resolveEarly });
    return role in answers ? role : undefined;
  }
}

async function open<C>(
  controller: OverlayControllers['modals' | 'popovers'],
  component: Type<C>,
  { inputs, resolveEarly, closeOn, ...options }: DialogOptions<C>,
): Promise<AnswerOf<C>> {
  const dialog = await controller.create({ ...options, component, componentProps: inputs });
  return (await present(dialog, { closeOn, resolveEarly })).data as AnswerOf<C>;
}

async function present(
  dialog: HTMLIonAlertElement | HTMLIonModalElement | HTMLIonPopoverElement,
  { closeOn, resolveEarly }: OverlayOptions,
): Promise<{ data?: unknown; role?: string }> {
  // Listen first: a component may close its dialog while that is still opening.
  const closed = resolveEarly ? dialog.onWillDismiss() : dialog.onDidDismiss();
  const presented = dialog.present();
  // If `closeOn` emits while the dialog is still opening, close it once it is open.
  const closing = closeOn?.subscribe(() => void presented.then(() => dialog.dismiss()));
  await presented;
  return closed.finally(() => closing?.unsubscribe());
}
