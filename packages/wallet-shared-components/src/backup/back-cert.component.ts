import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { ModalController } from '@ionic/angular/modal-controller';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';

/** Says that the recovery words were put in their right order. */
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
      color: #2cb32a;
    }
  `,
})
export class BackCertComponent {
  private readonly modals = inject(ModalController);
  private readonly navigation = inject(NavController);

  protected backToCertificates(): void {
    void this.modals.dismiss();
    void this.navigation.navigateForward('tab/brand-list');
  }
}
