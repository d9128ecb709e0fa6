import { Component, inject } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
/* eslint-disable no-restricted-imports -- it presents what `ToasterService` publishes */
import { AlertController } from '@ionic/angular/alert-controller';
import { ToastController } from '@ionic/angular/toast-controller';
/* eslint-enable no-restricted-imports */
import { TranslatePipe } from '@ngx-translate/core';
import { CustomThemeWrapperComponent } from '../common/custom-theme-wrapper.component';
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
  private readonly toasts = inject(ToastController);
  private readonly alerts = inject(AlertController);
  private readonly toaster = inject(ToasterService);

  protected readonly loader = inject(LoaderService);
  protected readonly showLoader = toSignal(this.loader.loader$, { requireSync: true });
  protected readonly fromBlockchain = toSignal(this.loader.fromBlockchain$, { requireSync: true });

  constructor() {
    this.toaster.toaster$.pipe(takeUntilDestroyed()).subscribe(async (options) => {
      await (await this.toasts.create(options)).present();
    });
    this.toaster.dismissal$.pipe(takeUntilDestroyed()).subscribe((id) => {
      this.toasts.dismiss(undefined, undefined, id).catch(() => undefined); // rejects if it has closed already
    });
    this.toaster.alert$.pipe(takeUntilDestroyed()).subscribe(async (options) => {
      await (await this.alerts.create(options)).present();
    });
  }
}
