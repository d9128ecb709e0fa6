import { Injector, inject } from '@angular/core';
import { FeatureFlipService } from '../../../core/platform/feature-flip.service';
import type { BackupCloud } from '../backup-cloud';
import type { GoogleDriveService } from './google-drive.service';

export class GoogleDrive implements BackupCloud {
  private readonly injector = inject(Injector);

  readonly type = 'google';
  readonly needsSignIn = true;
  readonly $isOffered = inject(FeatureFlipService).$isFeatureFlip('googleBackup');
  readonly texts = {
    name: 'Backup.driveBackup',
    lookForBackup: 'Backup.googleDriveBackupText',
    isBackedUp: 'Backup.walletBackedup',
    noBackup: 'Backup.noBackup',
    alsoManually: 'Backup.proceedManual',
  };

  async store(): Promise<GoogleDriveService> {
    const { GoogleDriveService } = await import('./google-drive.service');
    return this.injector.get(GoogleDriveService);
  }
}
