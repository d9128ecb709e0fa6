import { Component } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { radioOutline } from 'ionicons/icons';

/** The sign behind the iPhone's NFC reading sheet. */
@Component({
  selector: 'app-nfc',
  imports: [IonIcon, TranslatePipe],
  template: `
    <ion-icon name="radio-outline" aria-hidden="true" />
    <h1>{{ 'Scan.scanNFC' | translate }}</h1>
    <p>{{ 'Scan.nfcHelp' | translate }}</p>
  `,
  styleUrl: './nfc.component.scss',
})
export class NfcComponent {
  constructor() {
    addIcons({ radioOutline });
  }
}
