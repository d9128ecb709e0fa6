import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';

@Component({
  selector: 'app-faq',
  imports: [IonContent],
  template: '<ion-content><h1>FaqPage</h1></ion-content>',
})
export class FaqPage {}
