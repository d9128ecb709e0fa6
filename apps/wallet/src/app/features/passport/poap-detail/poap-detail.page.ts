import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';

@Component({
  selector: 'app-poap-detail',
  imports: [IonContent],
  template: '<ion-content><h1>PoapDetailPage</h1></ion-content>',
})
export class PoapDetailPage {}
