/*
 * Shows a login whose button does nothing but close the surrounding dialog, which ends the wait of
 * the guard that opened it. The loader is hidden on entering and allowed again on leaving, so the
 * two view hooks must stay a pair.
 */
import { Component, inject } from '@angular/core';
import type { ViewWillEnter, ViewWillLeave } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonInput } from '@ionic/angular/ion-input';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { setLoaderHidden } from '../../../core/ui/set-loader-hidden';

/** A fake login for demonstrations. The input is never read, and the button always succeeds. */
@Component({
  selector: 'app-fake-login',
  imports: [IonButton, IonContent, IonHeader, IonInput, IonTitle, IonToolbar, TranslatePipe],
  templateUrl: './fake-login.page.html',
  styleUrl: './fake-login.page.scss',
})
export class FakeLoginPage implements ViewWillEnter, ViewWillLeave {
  readonly dialog = new DialogRef();

  private readonly logger = inject(EventLoggerService);

  /**
   * Ionic calls this on every entry, also when it shows a kept page again, where a constructor
   * would run only once.
   */
  ionViewWillEnter(): void {
    this.logger.logScreen('login');
    setLoaderHidden(true);
  }

  ionViewWillLeave(): void {
    setLoaderHidden(false);
  }

  protected login(): void {
    // The promise is dropped, since nothing here follows the closing.
    void this.dialog.close();
  }
}
