import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular';

@Component({
  selector: 'app-import-custodial-mnemonic',
  imports: [IonContent],
  template: '<ion-content><h1>ImportCustodialMnemonic</h1></ion-content>',
})
export class ImportCustodialMnemonic {}
