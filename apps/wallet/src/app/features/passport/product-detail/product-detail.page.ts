import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';

@Component({
  selector: 'app-product-detail',
  imports: [IonContent],
  template: '<ion-content><h1>ProductDetailPage</h1></ion-content>',
})
export class ProductDetailPage {}
