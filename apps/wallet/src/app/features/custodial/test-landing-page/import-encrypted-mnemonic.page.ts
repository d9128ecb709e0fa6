import { Component, ErrorHandler, inject, signal } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { IonContent } from '@ionic/angular/ion-content';
import { environment } from '../../../../environments/environment';
import { BehindPinComponent } from '../../unlock/behind-pin.component';
import { decryptOnLandingPage } from '../landing-page-cipher';

/** For test deployments: stands in for a brand's landing page, and shows the decrypted phrase. */
@Component({
  selector: 'app-import-encrypted-mnemonic',
  imports: [BehindPinComponent, IonContent],
  template: `
    <ion-content class="ion-padding">
      <p>This page is here for testing purpose only</p>
      @if (mnemonic(); as phrase) {
        <app-behind-pin>
          <h1>{{ phrase }}</h1>
        </app-behind-pin>
      }
    </ion-content>
  `,
})
export class ImportEncryptedMnemonic {
  protected readonly mnemonic = signal<string | undefined>(undefined);

  constructor() {
    const encrypted = inject(ActivatedRoute).snapshot.queryParamMap.get('mnemonic');
    const errorHandler = inject(ErrorHandler);
    if (!encrypted) return;
    this.decrypt(encrypted).then(
      (phrase) => this.mnemonic.set(phrase),
      (error: unknown) => errorHandler.handleError(error),
    );
  }

  async decrypt(ciphertext: string): Promise<string | undefined> {
    const key = await environment.testMnemonicPrivateKey();
    return key ? decryptOnLandingPage(ciphertext, key) : undefined;
  }
}
