import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';

@Component({
  selector: 'app-chat',
  imports: [IonContent],
  template: '<ion-content><h1>ChatPage</h1></ion-content>',
})
export class ChatPage {}
