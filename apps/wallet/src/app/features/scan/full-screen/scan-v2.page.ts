import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';

@Component({
  selector: 'app-scan-v2',
  imports: [IonContent],
  template: '<ion-content><h1>ScanV2Page</h1></ion-content>',
})
export class ScanV2Page {}
