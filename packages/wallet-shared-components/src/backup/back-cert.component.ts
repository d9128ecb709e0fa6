import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { DialogRef } from '../common/dialog-ref';

/** Confirms that the recovery words were put in the right order. */
@Component({
  selector: 'app-back-cert',
  imports: [IonButton, TranslatePipe],
  template: `
    <div class="inner-content">
      <h2>{{ 'Backup.correct' | translate }}</h2>
      <p>{{ 'Backup.correctList' | translate }}</p>
      <img src="/assets/imgs/img_backup_cert.png" alt="" />
      <ion-button expand="block" color="pink" (click)="backToCertificates()">
        {{ 'Backup.backToMyCert' | translate }}
      </ion-button>
    </div>
  `,
  styleUrl: './dialog.scss',
  styles: `
    h2 {
      color: #1b7f3b;
    }
  `,
})
export class BackCertComponent {
  readonly dialog = new DialogRef();

  private readonly navigation = inject(NavController);

  protected backToCertificates(): void {
    void this.dialog.close();
    void this.navigation.navigateForward('tab/brand-list');
  }
}
