import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';

@Component({
  selector: 'app-certificate-card',
  imports: [IonContent],
  template: '<ion-content><h1>CertificateCardPage</h1></ion-content>',
})
export class CertificateCardPage {}
