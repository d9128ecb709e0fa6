import { Component, input, model, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { MissingPartComponent } from '../media/missing-part.component';
import { AddressFormComponent } from './address-form.component';

/** The host's own button, and the way to the form that claims for another wallet. */
@Component({
  selector: 'lib-call-to-action',
  imports: [AddressFormComponent, IonButton, MissingPartComponent, TranslatePipe],
  template: `
    @if (showClaimForm()) {
      <button type="button" (click)="showClaimForm.set(false)">{{ 'CertificateInfos.back' | translate }}</button>
      <h2>{{ 'CertificateInfos.nonZerlinWallet' | translate }}</h2>
      <p>{{ 'CertificateInfos.nonZerlinWalletDescription' | translate }}</p>
      @defer (on immediate) {
        <lib-address-form [(address)]="address" (claim)="claim.emit($event)" />
      } @error {
        <lib-missing-part />
      }
    } @else {
      <!-- A brand's title such as "Scan" is the key of a whole group of translations, and stays as it is. -->
      @let text = label() | translate;
      <ion-button expand="block" (click)="act.emit($event)"
        ><span>{{ typeof text === 'string' ? text : label() }}</span></ion-button
      >
      @if (formLabel(); as formLabel) {
        <ion-button expand="block" fill="clear" (click)="showClaimForm.set(true)">
          {{ formLabel | translate }}
        </ion-button>
      }
    }
  `,
  styleUrl: './call-to-action.component.scss',
})
export class CallToActionComponent {
  readonly label = input.required<string>();
  /** Without it the form can't be opened. */
  readonly formLabel = input<string>();
  /** What is typed into the form. */
  readonly address = model('');
  readonly showClaimForm = model(false);
  readonly act = output<Event>();
  readonly claim = output<string>();
}
