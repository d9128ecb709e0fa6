import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { radioOutline } from 'ionicons/icons';

/** The sign behind the iPhone's NFC reading sheet. Once that is closed, it offers to open it again. */
@Component({
  selector: 'app-nfc',
  imports: [IonIcon, TranslatePipe],
  template: `
    <ion-icon name="radio-outline" aria-hidden="true" />
    <h1>{{ 'Scan.scanNFC' | translate }}</h1>
    <p aria-live="polite">{{ (isReading() ? 'Scan.nfcHelp' : (problem() ?? '')) | translate }}</p>
    @if (!isReading()) {
      <button type="button" class="action" (click)="retry.emit()">{{ 'Generic.tryAgain' | translate }}</button>
    }
  `,
  styleUrl: './nfc.component.scss',
})
export class NfcComponent {
  readonly isReading = input.required<boolean>();
  readonly problem = input<string>();
  readonly retry = output();

  constructor() {
    addIcons({ radioOutline });
  }
}
