import { Component, inject, resource } from '@angular/core';
import { IonContent, IonFooter, IonHeader, IonTitle, IonToolbar } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import { AppVersion } from '../../../native/app-version';

/** The first screen: what the wallet holds. */
@Component({
  selector: 'app-product',
  imports: [IonContent, IonFooter, IonHeader, IonTitle, IonToolbar, TranslatePipe],
  templateUrl: './brand-list.page.html',
  styleUrl: './brand-list.page.scss',
})
export class BrandListPage {
  private readonly appVersion = inject(AppVersion);

  protected readonly installed = resource({ loader: () => this.appVersion.installed() });
}
