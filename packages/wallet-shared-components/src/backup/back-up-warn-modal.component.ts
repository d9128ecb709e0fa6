import { Component, input, type OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { CustomThemeWrapperComponent } from '../common/custom-theme-wrapper.component';
import { DialogRef } from '../common/dialog-ref';

/** Reminds the user to make a backup. */
@Component({
  imports: [CustomThemeWrapperComponent, IonButton, TranslatePipe],
  template: `
    <lib-custom-theme-wrapper>
      <div class="inner-content">
        <h2>{{ 'BackupWarnModal.title' | translate }}</h2>
        <img src="/assets/icon/ic_upload.svg" alt="" />
        <p>{{ 'BackupWarnModal.backupKO' | translate }}</p>
        <p>{{ 'BackupWarnModal.shouldBackup' | translate }}</p>
        <ion-button expand="block" color="primary" (click)="backUp()">
          {{ 'BackupWarnModal.backupCurrentWallet' | translate }}
        </ion-button>
        <ion-button expand="block" fill="clear" color="dark" (click)="dialog.close()">
          {{ 'BackupWarnModal.later' | translate }}
        </ion-button>
      </div>
    </lib-custom-theme-wrapper>
  `,
  styleUrl: './dialog.scss',
  styles: `
    .inner-content {
      font-family: var(--zerlin-font-text);
    }

    h2,
    ion-button {
      font-family: var(--zerlin-font-title);
    }

    img {
      width: 96px;
    }

    ion-button + ion-button {
      margin-top: 4px;
    }
  `,
})
export class BackUpWarnModalComponent implements OnInit {
  /** Leads to the page where backups are made. */
  readonly navigateToBackup = input.required<() => Promise<unknown>>();
  readonly logScreen = input.required<(name: string) => void>();

  readonly dialog = new DialogRef();

  ngOnInit(): void {
    this.logScreen()('BackUpWarnModal');
  }

  protected async backUp(): Promise<void> {
    await this.dialog.close();
    await this.navigateToBackup()();
  }
}
