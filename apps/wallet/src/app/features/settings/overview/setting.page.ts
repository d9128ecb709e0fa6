import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';

@Component({
  selector: 'app-setting',
  imports: [IonContent],
  template: '<ion-content><h1>SettingPage</h1></ion-content>',
})
export class SettingPage {}
