import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular';

@Component({
  selector: 'app-export-mnemonic',
  imports: [IonContent],
  template: '<ion-content><h1>ExportMnemonicHomeComponent</h1></ion-content>',
})
export class ExportMnemonicHomeComponent {}
