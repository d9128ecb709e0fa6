import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { BackupViewerPage } from './backup-viewer.page';

@NgModule({ imports: [BackupViewerPage, RouterModule.forChild([{ path: '', component: BackupViewerPage }])] })
export class BackupViewerPageModule {}
