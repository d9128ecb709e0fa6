import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';

@Component({
  selector: 'app-brand-product-list',
  imports: [IonContent],
  template: '<ion-content><h1>BrandProductListPage</h1></ion-content>',
})
export class BrandProductListPage {}
