import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { BackupImportPage } from './backup-import.page';

@NgModule({ imports: [BackupImportPage, RouterModule.forChild([{ path: '', component: BackupImportPage }])] })
export class BackupImportPageModule {}
