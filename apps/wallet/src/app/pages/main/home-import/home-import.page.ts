import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular';

@Component({
  selector: 'app-home-import',
  imports: [IonContent],
  template: '<ion-content><h1>HomeImportPage</h1></ion-content>',
})
export class HomeImportPage {}
