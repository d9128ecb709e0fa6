import { Component, inject, linkedSignal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import type { AlertOptions, ToastOptions } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import { concatMap } from 'rxjs';
import { CustomThemeWrapperComponent } from '../common/custom-theme-wrapper.component';
import { injectLazily } from '../common/inject-lazily';
import { pageShown } from '../common/page-shown';
import { Interruptions } from '../services/interruptions.service';
import { LoaderService } from '../services/loader.service';
import { ToasterService } from '../services/toaster.service';

/**
 * Renders the loader, toasts and alerts. Place it once, as the last element in `ion-app`, or toasts will not appear
 * above the loader.
 */
@Component({
  selector: 'app-loader',
  imports: [CustomThemeWrapperComponent, TranslatePipe],
  templateUrl: './loader.component.html',
  styleUrl: './loader.component.scss',
})
export class LoaderComponent {
  protected readonly loader = inject(LoaderService);

  /** The code of toasts and alerts is prefetched: their first use may be to report that the network is gone. */
  private readonly started = pageShown(5000);
  private readonly toasts = injectLazily(
    () => import('@ionic/angular/toast-controller').then((m) => m.ToastController),
    this.started,
  );
  private readonly alerts = injectLazily(
    () => import('@ionic/angular/alert-controller').then((m) => m.AlertController),
    this.started,
  );
  private readonly toaster = inject(ToasterService);
  private lastToast?: HTMLIonToastElement;

  protected readonly showLoader = toSignal(this.loader.loader$, { requireSync: true });
  private readonly fromBlockchain = toSignal(this.loader.fromBlockchain$, { requireSync: true });

  /** The texts of the work under way. While the loader fades, those of the last work stay. */
  protected readonly texts = linkedSignal<string[] | undefined, string[]>({
    source: () => {
      const note = this.fromBlockchain() ? 'Loader.fromBlockchain' : '';
      return this.showLoader() ? [this.loader.loaderTitle ?? '', note].filter(Boolean) : undefined;
    },
    computation: (texts, last) => texts ?? last?.value ?? [],
  });

  constructor() {
    this.toaster.toaster$
      .pipe(
        concatMap((options) => this.showToast(options).catch((error: unknown) => console.warn('No toast', error))),
        takeUntilDestroyed(),
      )
      .subscribe();
    this.toaster.dismissal$.pipe(takeUntilDestroyed()).subscribe((id) => {
      this.toasts()
        .then((toasts) => toasts.dismiss(undefined, undefined, id))
        .catch(() => undefined); // rejects if it has closed already
    });
    const interruptions = inject(Interruptions);
    this.toaster.alert$.pipe(takeUntilDestroyed()).subscribe((options) => {
      void interruptions.holdDuring(() => this.showAlert(options));
    });
  }

  /** Resolves once the user has closed the alert. */
  private async showAlert(options: AlertOptions): Promise<void> {
    // On a line that has gone silent this takes minutes, so the loader must not stay for it.
    const alerts = await this.alerts().catch(() => undefined);
    if (!alerts) return showInBrowserDialog(options);
    let closed: Promise<unknown> | undefined;
    await this.loader.prolong(async () => {
      const alert = await alerts.create(options);
      closed = alert.onDidDismiss();
      await alert.present();
    });
    await closed;
  }

  /** Resolves once the toast has moved into its place. */
  private async showToast(options: ToastOptions): Promise<void> {
    const toast = await (await this.toasts()).create(options);
    const last = this.lastToast;
    this.lastToast = toast;
    if (!last?.isConnected || last.message !== toast.message) return toast.present();

    // It covers the one before, so that nothing moves.
    last.animated = toast.animated = false;
    await toast.present();
    toast.animated = true;
    last.style.visibility = 'hidden'; // with a product's name it is larger, and would look out
    void toast.onDidDismiss().then(() => (last.style.visibility = ''));
  }
}

/** For when the code of alerts can't be loaded. */
function showInBrowserDialog({ header, message, buttons = [] }: AlertOptions): void {
  const isConfirmed = confirm([header, message].filter(Boolean).join('\n\n'));
  const chosen = buttons.at(isConfirmed ? -1 : 0);
  if (typeof chosen === 'object') void chosen.handler?.(undefined);
}
