import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';

/** Tells the user what went wrong with a backup, in place of whatever was loading. */
@Injectable({ providedIn: 'root' })
export class BackupAlertService {
  private readonly loader = inject(LoaderService);
  private readonly toaster = inject(ToasterService);
  private readonly translate = inject(TranslateService);

  /** The message is a translation key or a ready text. */
  tell(message: string, error?: unknown): void {
    if (error) console.warn(message, error);
    this.loader.dismiss();
    const text = this.translate.instant('Backup.ok') as string;
    this.toaster.alert({ message, buttons: [{ text, role: 'cancel' }] });
  }
}
