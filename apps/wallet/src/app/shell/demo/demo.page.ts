import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';

@Component({
  selector: 'app-demo',
  imports: [IonContent],
  template: '<ion-content><h1>DemoPage</h1></ion-content>',
})
export class DemoPage {}
