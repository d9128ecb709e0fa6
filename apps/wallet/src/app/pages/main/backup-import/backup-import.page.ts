import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular';

@Component({
  selector: 'app-backup-import',
  imports: [IonContent],
  template: '<ion-content><h1>BackupImportPage</h1></ion-content>',
})
export class BackupImportPage {}
