import { Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { arrowBack } from 'ionicons/icons';

/** The header of a brand's list, with a back button and the brand's name as a button. */
@Component({
  selector: 'app-page-header-for-brand',
  imports: [IonButton, IonButtons, IonHeader, IonIcon, IonTitle, IonToolbar, TranslatePipe],
  template: `
    <ion-header class="ion-no-border">
      <ion-toolbar>
        <ion-buttons slot="start">
          <ion-button color="dark" [attr.aria-label]="'CertificateInfos.back' | translate" (click)="backClick.emit()">
            <ion-icon slot="icon-only" name="arrow-back" />
          </ion-button>
        </ion-buttons>
        <ion-title class="absolute-title">
          <h1>
            <button type="button" (click)="titleClick.emit()">{{ title() }}</button>
          </h1>
        </ion-title>
      </ion-toolbar>
    </ion-header>
  `,
  styles: `
    ion-title button {
      max-width: 100%;
      padding: 12px 0;
      overflow: hidden;
      background: none;
      color: inherit;
      font: inherit;
      text-overflow: ellipsis;
    }
  `,
})
export class PageHeaderForBrandComponent {
  readonly title = input('');
  readonly backClick = output();
  readonly titleClick = output();

  constructor() {
    addIcons({ arrowBack });
  }
}
