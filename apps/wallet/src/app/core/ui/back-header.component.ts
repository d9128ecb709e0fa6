import { Component, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { arrowBack } from 'ionicons/icons';
import { NavigationService } from '../platform/navigation.service';

/** A page's header with its title and a back button. */
@Component({
  selector: 'app-back-header',
  imports: [IonButton, IonButtons, IonHeader, IonIcon, IonTitle, IonToolbar, TranslatePipe],
  template: `
    <ion-header class="ion-no-border">
      <ion-toolbar>
        <ion-buttons slot="start">
          <ion-button color="dark" [attr.aria-label]="'CertificateInfos.back' | translate" (click)="onClickNavBack()">
            <ion-icon slot="icon-only" name="arrow-back" aria-hidden="true" />
          </ion-button>
        </ion-buttons>
        <ion-title class="absolute-title">
          <h1>{{ title() | translate }}</h1>
        </ion-title>
      </ion-toolbar>
    </ion-header>
  `,
  // In large text the arrow would grow into the title.
  styles: 'ion-button { max-width: 48px; }',
  // The attribute that Angular leaves in the page would make the key the element's tooltip and accessible name.
  host: { '[attr.title]': 'null' },
})
export class BackHeaderComponent {
  /** A translation key. */
  readonly title = input.required<string>();

  private readonly navigation = inject(NavigationService);

  constructor() {
    addIcons({ arrowBack });
  }

  protected onClickNavBack(): void {
    this.navigation.back();
  }
}
