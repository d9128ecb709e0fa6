import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular';

@Component({
  selector: 'app-fake-login',
  imports: [IonContent],
  template: '<ion-content><h1>FakeLoginPage</h1></ion-content>',
})
export class FakeLoginPage {}
