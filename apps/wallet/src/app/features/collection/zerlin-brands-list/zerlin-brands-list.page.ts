import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';

@Component({
  selector: 'app-zerlin-brands-list',
  imports: [IonContent],
  template: '<ion-content><h1>ZerlinBrandsListPage</h1></ion-content>',
})
export class ZerlinBrandsListPage {}
