import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';

@Component({
  selector: 'app-scan-zozid',
  imports: [IonContent],
  template: '<ion-content><h1>ScanZozidPage</h1></ion-content>',
})
export class ScanZozidPage {}
