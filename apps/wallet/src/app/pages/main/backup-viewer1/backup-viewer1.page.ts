import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular';

@Component({
  selector: 'app-backup-viewer1',
  imports: [IonContent],
  template: '<ion-content><h1>BackupViewer1Page</h1></ion-content>',
})
export class BackupViewer1Page {}
