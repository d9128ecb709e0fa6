import { DOCUMENT, Injectable, inject } from '@angular/core';
import { Platform } from '@ionic/angular/platform';
import { TranslateService } from '@ngx-translate/core';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { Observable, Subject, filter, firstValueFrom, interval, map, merge, switchMap, throwError } from 'rxjs';
import { environment } from '../../../environments/environment';
import { loadScript } from '../helpers/load-script';

/** The global that the captcha script defines. */
interface Recaptcha {
  ready(then: () => void): void;
  execute(siteKey: string, options: { action: string }): Promise<string>;
  render(element: HTMLElement, options: { sitekey: string; 'error-callback': () => void }): number;
  reset(widget: number): void;
  getResponse(widget: number): string;
}

const { script: scriptUrl, v2Key, v3Key } = environment.captcha;

/** The invisible captcha and its check box fallback. The script is loaded on first use. */
@Injectable({ providedIn: 'root' })
export class Captcha {
  private readonly document = inject(DOCUMENT);
  private readonly loader = inject(LoaderService);
  private readonly platform = inject(Platform);
  private readonly translate = inject(TranslateService);
  private loading?: Promise<Recaptcha>;
  /** The widget id. A check box can be rendered into an element only once, so it is reused. */
  private checkbox?: number;
  /** Emits the reason why the check box on the screen will get no answer. */
  private readonly $unanswered = new Subject<string>();

  /** Fails when the script can't be loaded. */
  async ready(): Promise<void> {
    const recaptcha = await this.load();
    return new Promise((ready) => recaptcha.ready(ready));
  }

  /** The token of the invisible captcha. */
  async token(): Promise<string> {
    return (await this.load()).execute(v3Key, { action: 'submit' });
  }

  /**
   * Shows the check box over the whole page, and resolves with its token once the user has checked it. The back key
   * closes it, and gives up what waits behind the loader.
   */
  async tokenOfCheckbox(): Promise<string> {
    const recaptcha = await this.load();
    const app = this.document.querySelector('app-root')!;
    const overlay = this.document.getElementById('recaptchaV2-overlay')!;
    const container = this.document.getElementById('recaptchaV2-container')!;
    this.$unanswered.next('A newer request needs the check box'); // a token serves only once
    container.querySelector('p')!.textContent = this.translate.instant('recaptcha.paragraph') as string;

    overlay.hidden = container.hidden = false;
    app.toggleAttribute('inert', true);
    container.focus();
    try {
      const checkbox = this.show(recaptcha);
      const responses = interval(1000).pipe(map(() => recaptcha.getResponse(checkbox)));
      const failure = this.$unanswered.pipe(switchMap((reason) => throwError(() => new Error(reason))));
      // Priority 102, or `BackKey` (101) would press back on the page behind the check box.
      const closing = new Observable<never>(() =>
        this.platform.backButton.subscribeWithPriority(102, () => {
          recaptcha.reset(checkbox); // also takes away the pictures that it may have asked for
          this.loader.pressBack();
          this.$unanswered.next('The user has closed the check box');
        }),
      );
      return await firstValueFrom(merge(responses.pipe(filter(Boolean)), failure, closing));
    } finally {
      const isAskingAnew = this.$unanswered.observed;
      overlay.hidden = container.hidden = !isAskingAnew;
      app.toggleAttribute('inert', isAskingAnew);
    }
  }

  private show(recaptcha: Recaptcha): number {
    if (this.checkbox === undefined) {
      this.checkbox = recaptcha.render(this.document.getElementById('recaptchaV2')!, {
        sitekey: v2Key,
        'error-callback': () => this.$unanswered.next('The check box has lost its connection'),
      });
    } else {
      recaptcha.reset(this.checkbox);
    }
    return this.checkbox;
  }

  private load(): Promise<Recaptcha> {
    return (this.loading ??= loadScript(this.document, `${scriptUrl}?render=${v3Key}`).then(
      () => (window as unknown as { grecaptcha: Recaptcha }).grecaptcha,
      (error: unknown) => {
        this.loading = undefined; // the next call retries
        throw error;
      },
    ));
  }
}
