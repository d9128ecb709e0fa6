import { Injectable, inject, type Type } from '@angular/core';
import { Router } from '@angular/router';
import { TranslateService } from '@ngx-translate/core';
import { injectLazily, type DialogRef, type InputsOf } from '@zerlinprivate/wallet-shared-components/frame';
import { NEVER, firstValueFrom, merge, type Observable } from 'rxjs';
import { pathOf } from '../platform/app-urls';
import { firstScreenShown } from '../platform/first-screen';
import { NavigationService } from '../platform/navigation.service';
import type { OverlayControllers } from './overlay-controllers';

/** Undefined when the user left the page, or closed the dialog by its backdrop, the Escape key or Android's back key. */
type AnswerOf<C> = (C extends { dialog: DialogRef<infer Answer> } ? Answer : never) | undefined;

export interface OverlayOptions {
  cssClass?: string;
  /** False makes the dialog's own buttons the only way to close it. */
  backdropDismiss?: boolean;
  /** For what needs an answer on whichever page. Any other dialog closes, without an answer, when its page is left. */
  staysOpen?: boolean;
  /**
   * The path of the page to which the dialog belongs, for a service that reads something before it asks. By default the
   * page that is shown.
   */
  page?: string;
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
  private readonly navigation = inject(NavigationService);
  private readonly router = inject(Router);
  private readonly controllers = injectLazily(
    () => import('./overlay-controllers').then((m) => m.OverlayControllers),
    firstScreenShown(this.router),
  );
  private readonly translate = inject(TranslateService);

  async modal<C>(component: Type<C>, options: DialogOptions<NoInfer<C>> = {}): Promise<AnswerOf<C>> {
    const bound = this.bindToPage(options);
    return open((await this.controllers()).modals, component, bound);
  }

  async popover<C>(component: Type<C>, options: PopoverOptions<NoInfer<C>> = {}): Promise<AnswerOf<C>> {
    const bound = this.bindToPage(options);
    return open((await this.controllers()).popovers, component, bound);
  }

  /** True only for the "yes" button. */
  async confirm({ yes = 'ZerlinAction.Ok', no = 'ZerlinAction.Cancel', ...question }: Question): Promise<boolean> {
    return (await this.choose({ ...question, answers: { cancel: no, confirm: yes } })) === 'confirm';
  }

  /** Resolves with the answer whose button was tapped. */
  async choose(choice: Choice): Promise<string | undefined> {
    const { header = '', message, answers, closeOn, resolveEarly, ...options } = this.bindToPage(choice);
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

  /** The path of the page to which a dialog belongs. */
  protected page(): string {
    return pathOf(this.router.url);
  }

  private bindToPage<Options extends OverlayOptions>(options: Options): Options {
    const { staysOpen, closeOn = NEVER, page = this.page() } = options;
    return { ...options, closeOn: staysOpen ? closeOn : merge(closeOn, this.navigation.leaving(page)) };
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
  { closeOn = NEVER, resolveEarly }: OverlayOptions,
): Promise<{ data?: unknown; role?: string }> {
  // Listen first: a component may close its dialog while that is still opening.
  const closed = resolveEarly ? dialog.onWillDismiss() : dialog.onDidDismiss();
  let presented: Promise<void> | undefined;
  let isOver = false as boolean;
  const closing = closeOn.subscribe(() => {
    isOver = true;
    // If the dialog is still opening, close it once it is open.
    void presented?.then(() => dialog.dismiss());
  });
  if (isOver) {
    closing.unsubscribe();
    dialog.remove();
    return {};
  }
  await (presented = dialog.present());
  return closed.finally(() => closing.unsubscribe());
}
