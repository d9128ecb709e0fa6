import { Component, computed, inject, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { CheckIconComponent } from '../common/check-icon.component';
import { TitleIconComponent } from '../common/title-icon.component';
import { ColonPipe } from '../pipes/colon.pipe';

/** The result of the last backup check. Without a date there has been none. */
export interface BackupCheck {
  isBackedUp: boolean;
  /** Milliseconds since 1970. */
  date?: number;
  /** Of the cloud account. */
  email?: string;
}

/** One kind of backup with its status. */
@Component({
  selector: 'app-backup-item',
  imports: [CheckIconComponent, ColonPipe, IonButton, TitleIconComponent, TranslatePipe],
  templateUrl: './backup-item.component.html',
  styleUrl: './backup-item.component.scss',
})
export class BackupItemComponent {
  private readonly translate = inject(TranslateService);

  /** Translation keys. */
  readonly titleLabel = input('');
  readonly buttonLabel = input('');
  readonly descriptionLabel = input('');
  readonly warningLabel = input('');
  readonly lastCheck = input<BackupCheck>();

  // eslint-disable-next-line @angular-eslint/no-output-on-prefix -- pages know it by this name
  readonly onBackUpSubmit = output();

  protected readonly checkedOn = computed(() => {
    const date = this.lastCheck()?.date;
    const form = new Intl.DateTimeFormat(this.translate.currentLang() ?? 'en-US', {
      dateStyle: 'medium',
      timeStyle: 'medium',
    });
    return date && form.format(date);
  });
}
