// The backup widgets. The package's index would load the passport with them.
export { BackUpWarnModalComponent } from './backup/back-up-warn-modal.component';
export { BackCertComponent } from './backup/back-cert.component';
export { BackConfirmComponent } from './backup/back-confirm.component';
export { BackupItemComponent } from './backup/backup-item.component';
export { BackupPopoverComponent } from './backup/backup-popover.component';
export { backupTypeEnum } from './backup/backup-type';
