import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';

@Component({
  selector: 'app-exchange',
  imports: [IonContent],
  template: '<ion-content><h1>ExchangePage</h1></ion-content>',
})
export class ExchangePage {}
