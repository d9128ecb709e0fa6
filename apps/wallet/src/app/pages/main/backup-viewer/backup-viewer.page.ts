import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular';

@Component({
  selector: 'app-backup-viewer',
  imports: [IonContent],
  template: '<ion-content><h1>BackupViewerPage</h1></ion-content>',
})
export class BackupViewerPage {}
