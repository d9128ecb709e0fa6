import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { FlipListComponent } from '../developer-tools/flip-list.component';

/** Holds the place of the redesigned settings. All it offers is the way back to the legacy ones. */
@Component({
  selector: 'app-setting-new',
  imports: [FlipListComponent, IonContent],
  template: `
    <ion-content>
      <app-flip-list only="newSettingsPage" />
    </ion-content>
  `,
  styles: `
    :host {
      display: contents;
    }

    app-flip-list {
      display: block;
      padding: calc(var(--ion-safe-area-top) + 16px) 16px 16px;
    }
  `,
})
export class SettingNewComponent {}
