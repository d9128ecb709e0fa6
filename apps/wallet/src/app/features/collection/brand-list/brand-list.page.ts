import { Component, inject, resource } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';
import { AppVersion } from '../../../core/native/app-version';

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
