import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';

@Component({
  selector: 'app-wallet-connect-v2-settings',
  imports: [IonContent],
  template: '<ion-content><h1>WalletConnectV2SettingsPage</h1></ion-content>',
})
export class WalletConnectV2SettingsPage {}
