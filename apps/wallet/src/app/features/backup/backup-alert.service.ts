import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { messageOfFailure } from '../../core/platform/failures';
import { MissingScopeError } from './google-drive/missing-scope-error';

/** The alert in which the backup pages show a failure. */
@Injectable({ providedIn: 'root' })
export class BackupAlertService {
  private readonly toaster = inject(ToasterService);
  private readonly translate = inject(TranslateService);

  /**
   * The message is a translation key or a ready text. If nobody has answered, or Google's boxes are unticked, the alert
   * says that instead.
   */
  tell(message: string, error?: unknown): void {
    if (error) console.warn(message, error);
    const text = this.translate.instant('Backup.ok') as string;
    const refused = error instanceof MissingScopeError ? 'Backup.tickBoxes' : message;
    this.toaster.alert({ message: messageOfFailure(error, refused), buttons: [{ text, role: 'cancel' }] });
  }
}
