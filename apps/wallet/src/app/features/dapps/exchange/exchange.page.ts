import { Component, ElementRef, afterNextRender, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { distinctUntilChanged, filter, firstValueFrom, fromEvent, merge, skip, startWith, switchMap, take } from 'rxjs';
import { environment } from '../../../../environments/environment';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { singleFlight } from '../../../core/helpers/single-flight';
import { NavigationService } from '../../../core/platform/navigation.service';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { SessionService } from '../../unlock/session.service';
import { IframeConnectService } from './iframe-connect.service';

const pageUrl = '/tab/exchange';

/** How long the loader may cover the page, in ms. The web app can still connect afterwards. */
const lendingTimeout = 10_000;

/** The exchange's web app, to which the wallet is lent. */
@Component({
  selector: 'app-exchange',
  imports: [IonButton, IonContent, TranslatePipe],
  templateUrl: './exchange.page.html',
  styleUrl: './exchange.page.scss',
})
export class ExchangePage {
  private readonly connect = inject(IframeConnectService);
  private readonly loader = inject(LoaderService);
  private readonly navigation = inject(NavigationService);
  private readonly toaster = inject(ToasterService);
  private readonly translate = inject(TranslateService);
  private readonly iframeContainer = viewChild.required<ElementRef<HTMLElement>>('container');
  private readonly $isShown = this.navigation.isShown(pageUrl).pipe(distinctUntilChanged());
  private readonly $entered = this.$isShown.pipe(filter(Boolean));

  private iframe?: HTMLIFrameElement;
  protected readonly hasFailed = signal(false);

  constructor() {
    const eventLogger = inject(EventLoggerService);
    this.$entered.pipe(takeUntilDestroyed()).subscribe(() => eventLogger.logScreen('exchange'));

    // After an import the web app is closed. The next visit opens it anew, with the imported wallet.
    const $replaced = inject(ZerlinService).$address.pipe(distinctUntilChanged(), skip(1), startWith(undefined));
    const $toOpen = $replaced.pipe(
      switchMap(() => {
        this.close();
        return this.$entered.pipe(take(1));
      }),
      takeUntilDestroyed(),
    );
    afterNextRender(() => $toOpen.subscribe(() => void this.open()));

    merge(inject(SessionService).$resumedLocked, this.$entered)
      .pipe(takeUntilDestroyed())
      .subscribe(() => void this.connect.welcome());
  }

  protected readonly open = singleFlight(async () => {
    this.close();
    const iframe = this.createFrame();
    this.iframe = iframe;
    const lent = withTimeout(lendingTimeout, this.lendWallet(iframe)).catch(async (error: unknown) => {
      if (iframe !== this.iframe) return;
      console.warn('The exchange has not connected', error);
      this.hasFailed.set(true);
      if (await firstValueFrom(this.$isShown)) this.toaster.show({ message: 'Exchange.error' });
    });
    const left = firstValueFrom(this.navigation.leaving(pageUrl));
    await this.loader.during(() => Promise.race([lent, left]), { onBack: () => this.navigation.back() });
  });

  private close(): void {
    this.iframe?.remove();
    this.iframe = undefined;
    this.hasFailed.set(false);
  }

  private async lendWallet(iframe: HTMLIFrameElement): Promise<void> {
    const loaded = firstValueFrom(fromEvent(iframe, 'load'));
    this.iframeContainer().nativeElement.append(iframe);
    await loaded;
    const host = await this.connect.getHost({
      targetWindow: iframe.contentWindow!,
      targetDomain: new URL(environment.exchange.url).origin,
      enableDebugLogs: !environment.production,
    });
    void host.acknowledged.then(() => iframe === this.iframe && this.hasFailed.set(false));
    await host.init();
  }

  private createFrame(): HTMLIFrameElement {
    const iframe = document.createElement('iframe');
    iframe.title = this.translate.instant('Tab.exchange') as string;
    // The web app may neither move the wallet itself to another page nor open an `alert` or `prompt`, which would cover
    // any page of the wallet and look like its own.
    iframe.sandbox.value =
      'allow-downloads allow-forms allow-popups allow-popups-to-escape-sandbox allow-same-origin allow-scripts';
    iframe.style.cssText = 'display: block; width: 100%; height: 100%; border: 0';
    iframe.src = environment.exchange.url;
    return iframe;
  }
}
