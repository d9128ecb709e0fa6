import { Component, inject } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { firstValueFrom, timer } from 'rxjs';
import { CustomThemeWrapperComponent } from '../common/custom-theme-wrapper.component';
import { injectLazily } from '../common/inject-lazily';
import { LoaderService } from '../services/loader.service';
import { ToasterService } from '../services/toaster.service';

/** Prefetches the code of toasts and alerts: their first use may be to report that the network is gone. */
const afterStart = (): Promise<unknown> => firstValueFrom(timer(5000));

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
  private readonly toasts = injectLazily(
    () => import('@ionic/angular/toast-controller').then((m) => m.ToastController),
    afterStart(),
  );
  private readonly alerts = injectLazily(
    () => import('@ionic/angular/alert-controller').then((m) => m.AlertController),
    afterStart(),
  );
  private readonly toaster = inject(ToasterService);

  protected readonly loader = inject(LoaderService);
  protected readonly showLoader = toSignal(this.loader.loader$, { requireSync: true });
  protected readonly fromBlockchain = toSignal(this.loader.fromBlockchain$, { requireSync: true });

  constructor() {
    this.toaster.toaster$.pipe(takeUntilDestroyed()).subscribe(async (options) => {
      const toasts = await this.toasts();
      await (await toasts.create(options)).present();
    });
    this.toaster.dismissal$.pipe(takeUntilDestroyed()).subscribe((id) => {
      this.toasts()
        .then((toasts) => toasts.dismiss(undefined, undefined, id))
        .catch(() => undefined); // rejects if it has closed already
    });
    this.toaster.alert$.pipe(takeUntilDestroyed()).subscribe(async (options) => {
      const alerts = await this.alerts();
      await (await alerts.create(options)).present();
    });
  }
}
