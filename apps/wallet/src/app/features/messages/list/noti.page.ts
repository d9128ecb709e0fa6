import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';

@Component({
  selector: 'app-noti',
  imports: [IonContent],
  template: '<ion-content><h1>NotiPage</h1></ion-content>',
})
export class NotiPage {}
