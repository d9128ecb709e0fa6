import { Injectable, Injector, inject, type Type } from '@angular/core';
import { Router } from '@angular/router';
import { TranslateService } from '@ngx-translate/core';
import {
  AuthorDoubt,
  LoaderService,
  injectLazily,
  type DialogRef,
  type InputsOf,
} from '@zerlinprivate/wallet-shared-components/frame';
import { NEVER, firstValueFrom, fromEvent, merge, type Observable } from 'rxjs';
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
  /** The doubt about the author of what the dialog shows, if that is not the author of what the page shows. */
  doubt?: AuthorDoubt;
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

type Dialog = HTMLIonAlertElement | HTMLIonModalElement | HTMLIonPopoverElement;

interface Closing {
  data?: unknown;
  role?: string;
}

/** Opens modals and popovers, and asks yes-or-no questions. Each call resolves with the answer once it is closed. */
@Injectable({ providedIn: 'root' })
export class Dialogs {
  private readonly navigation = inject(NavigationService);
  private readonly router = inject(Router);
  private readonly doubtOnPage = inject(AuthorDoubt, { optional: true });
  private readonly loadControllers = injectLazily(
    () => import('./overlay-controllers').then((m) => m.OverlayControllers),
    firstScreenShown(this.router),
  );
  private loadedControllers?: OverlayControllers;
  private readonly loader = inject(LoaderService);
  private readonly translate = inject(TranslateService);

  modal<C>(component: Type<C>, options: DialogOptions<NoInfer<C>> = {}): Promise<AnswerOf<C>> {
    return this.open(component, this.bindToPage(options), ({ modals }) => modals);
  }

  popover<C>(component: Type<C>, options: PopoverOptions<NoInfer<C>> = {}): Promise<AnswerOf<C>> {
    return this.open(component, this.bindToPage(options), ({ popovers }) => popovers);
  }

  /** True only for the "yes" button. */
  async confirm({ yes = 'ZerlinAction.Ok', no = 'ZerlinAction.Cancel', ...question }: Question): Promise<boolean> {
    return (await this.choose({ ...question, answers: { cancel: no, confirm: yes } })) === 'confirm';
  }

  /** Resolves with the answer whose button was tapped. */
  async choose(choice: Choice): Promise<string | undefined> {
    const { header = '', message, answers, closeOn, resolveEarly, ...options } = this.bindToPage(choice);
    const create = async (): Promise<HTMLIonAlertElement> => {
      const { alerts } = await this.controllers();
      const keys = [header, message, ...Object.values(answers)].filter(Boolean);
      // At the start of the app, the translations may still be loading.
      const texts = (await firstValueFrom(this.translate.get(keys))) as Record<string, string>;
      return alerts.create({
        ...options,
        header: texts[header],
        message: texts[message],
        buttons: Object.entries(answers).map(([role, key]) => ({ text: texts[key]!, role })),
      });
    };
    const { role = '' } = await this.present(create, { closeOn, resolveEarly });
    return role in answers ? role : undefined;
  }

  /** The path of the page to which a dialog belongs. */
  protected page(): string {
    return pathOf(this.router.url);
  }

  private async controllers(): Promise<OverlayControllers> {
    return (this.loadedControllers ??= await this.loader.load(this.loadControllers));
  }

  private async open<C>(
    component: Type<C>,
    { inputs, resolveEarly, closeOn, doubt = this.doubtOnPage ?? undefined, ...options }: DialogOptions<C>,
    controllerOf: (controllers: OverlayControllers) => OverlayControllers['modals' | 'popovers'],
  ): Promise<AnswerOf<C>> {
    const injector = doubt && Injector.create({ providers: [{ provide: AuthorDoubt, useValue: doubt }] });
    const create = async (): Promise<HTMLIonModalElement | HTMLIonPopoverElement> =>
      controllerOf(await this.controllers()).create({ ...options, component, componentProps: inputs, injector });
    return (await this.present(create, { closeOn, resolveEarly })).data as AnswerOf<C>;
  }

  /** After a wait, the loader stays until the dialog appears. */
  private async present(create: () => Promise<Dialog>, options: OverlayOptions): Promise<Closing> {
    let closed!: Promise<Closing>;
    await this.loader.prolong(async () => {
      const dialog = await create();
      const appeared = firstValueFrom(fromEvent(dialog, 'willPresent'));
      closed = present(dialog, options);
      await Promise.race([appeared, closed]);
    });
    return closed;
  }

  private bindToPage<Options extends OverlayOptions>(options: Options): Options {
    const { staysOpen, closeOn = NEVER } = options;
    return { ...options, closeOn: staysOpen ? closeOn : merge(closeOn, this.navigation.leaving(this.page())) };
  }
}

async function present(dialog: Dialog, { closeOn = NEVER, resolveEarly }: OverlayOptions): Promise<Closing> {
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
