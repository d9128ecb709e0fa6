import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';

@Component({
  selector: 'app-share-photo',
  imports: [IonContent],
  template: '<ion-content><h1>SharePhotoPage</h1></ion-content>',
})
export class SharePhotoPage {}
