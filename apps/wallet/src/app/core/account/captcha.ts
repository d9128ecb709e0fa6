import { DOCUMENT, Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { Subject, filter, firstValueFrom, interval, map, merge, switchMap, throwError } from 'rxjs';
import { environment } from '../../../environments/environment';

/** What the captcha's script puts into the page. */
interface Recaptcha {
  ready(then: () => void): void;
  execute(siteKey: string, options: { action: string }): Promise<string>;
  render(element: HTMLElement, options: { sitekey: string; 'error-callback': () => void }): number;
  reset(widget: number): void;
  getResponse(widget: number): string;
}

const { script: scriptUrl, v2Key, v3Key } = environment.captcha;

/** Finds out whether a person is at the device. Its script is loaded when it is first needed. */
@Injectable({ providedIn: 'root' })
export class Captcha {
  private readonly document = inject(DOCUMENT);
  private readonly translate = inject(TranslateService);
  private loading?: Promise<Recaptcha>;
  /** There can be one check box in the element, for the life of the page. */
  private checkbox?: number;
  private readonly $broken = new Subject<void>();

  /** Fails when the script can't be loaded. */
  async ready(): Promise<void> {
    const recaptcha = await this.load();
    return new Promise((ready) => recaptcha.ready(ready));
  }

  /** The token of the invisible captcha. */
  async token(): Promise<string> {
    return (await this.load()).execute(v3Key, { action: 'submit' });
  }

  /** The token that the user gets for checking a box, which lies over the whole page until then. */
  async tokenOfCheckbox(): Promise<string> {
    const recaptcha = await this.load();
    const app = this.document.querySelector('app-root')!;
    const overlay = this.document.getElementById('recaptchaV2-overlay')!;
    const container = this.document.getElementById('recaptchaV2-container')!;
    container.querySelector('p')!.textContent = this.translate.instant('recaptcha.paragraph') as string;

    overlay.hidden = container.hidden = false;
    app.toggleAttribute('inert', true);
    container.focus();
    try {
      const checkbox = this.show(recaptcha);
      const responses = interval(1000).pipe(map(() => recaptcha.getResponse(checkbox)));
      const failure = this.$broken.pipe(switchMap(() => throwError(() => new Error('The check box does not work'))));
      return await firstValueFrom(merge(responses.pipe(filter(Boolean)), failure));
    } finally {
      overlay.hidden = container.hidden = true;
      app.removeAttribute('inert');
    }
  }

  private show(recaptcha: Recaptcha): number {
    if (this.checkbox === undefined) {
      this.checkbox = recaptcha.render(this.document.getElementById('recaptchaV2')!, {
        sitekey: v2Key,
        'error-callback': () => this.$broken.next(), // it has lost its server
      });
    } else {
      recaptcha.reset(this.checkbox);
    }
    return this.checkbox;
  }

  private load(): Promise<Recaptcha> {
    return (this.loading ??= new Promise<Recaptcha>((loaded, failed) => {
      const script = this.document.createElement('script');
      script.src = `${scriptUrl}?render=${v3Key}`;
      script.onload = () => loaded((window as unknown as { grecaptcha: Recaptcha }).grecaptcha);
      script.onerror = () => {
        script.remove();
        this.loading = undefined; // the next who asks tries again
        failed(new Error('The captcha could not be loaded'));
      };
      this.document.head.append(script);
    }));
  }
}
