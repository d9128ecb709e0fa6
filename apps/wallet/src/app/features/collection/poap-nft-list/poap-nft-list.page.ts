import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';

@Component({
  selector: 'app-poap-nft-list',
  imports: [IonContent],
  template: '<ion-content><h1>PoapNftListPage</h1></ion-content>',
})
export class PoapNftListPage {}
