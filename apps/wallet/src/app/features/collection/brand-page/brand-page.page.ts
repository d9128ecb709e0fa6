import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';

@Component({
  selector: 'app-brand-page',
  imports: [IonContent],
  template: '<ion-content><h1>BrandPage</h1></ion-content>',
})
export class BrandPage {}
