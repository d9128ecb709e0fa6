import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular';

@Component({
  selector: 'app-import-encrypted-mnemonic',
  imports: [IonContent],
  template: '<ion-content><h1>ImportEncryptedMnemonic</h1></ion-content>',
})
export class ImportEncryptedMnemonic {}
