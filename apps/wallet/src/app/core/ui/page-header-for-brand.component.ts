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
        @if (canGoBack()) {
          <ion-buttons slot="start">
            <ion-button color="dark" [attr.aria-label]="'CertificateInfos.back' | translate" (click)="backClick.emit()">
              <ion-icon slot="icon-only" name="arrow-back" aria-hidden="true" />
            </ion-button>
          </ion-buttons>
        }
        <ion-title class="absolute-title">
          <h1>
            @if (title()) {
              <button type="button" (click)="titleClick.emit()">{{ title() }}</button>
            } @else {
              <span [class.for-screen-reader]="!isNameless()">{{ 'BrandList.collection' | translate }}</span>
            }
          </h1>
        </ion-title>
      </ion-toolbar>
    </ion-header>
  `,
  styles: `
    ion-title button {
      display: block;
      max-width: 100%;
      margin: auto;
      padding: 12px 0;
      overflow: hidden;
      background: none;
      color: inherit;
      font: inherit;
      text-overflow: ellipsis;
      white-space: nowrap;
    }

    ion-button {
      max-width: 48px;
    }
  `,
})
export class PageHeaderForBrandComponent {
  /** The brand's name. Until it is known, only screen readers get a heading, which is that of the collection. */
  readonly title = input('');
  /** The brand has no name, so the collection's heading is shown to everybody. */
  readonly isNameless = input(false);
  readonly canGoBack = input(true);
  readonly backClick = output();
  readonly titleClick = output();

  constructor() {
    addIcons({ arrowBack });
  }
}
