import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular';

@Component({
  selector: 'app-backup-viewer2',
  imports: [IonContent],
  template: '<ion-content><h1>BackupViewer2Page</h1></ion-content>',
})
export class BackupViewer2Page {}
