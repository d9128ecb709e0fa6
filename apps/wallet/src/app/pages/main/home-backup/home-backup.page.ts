import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular';

@Component({
  selector: 'app-home-backup',
  imports: [IonContent],
  template: '<ion-content><h1>HomeBackupPage</h1></ion-content>',
})
export class HomeBackupPage {}
