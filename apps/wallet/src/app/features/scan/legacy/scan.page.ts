import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';

@Component({
  selector: 'app-scan',
  imports: [IonContent],
  template: '<ion-content><h1>ScanPage</h1></ion-content>',
})
export class ScanPage {}
