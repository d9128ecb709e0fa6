import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { BackupViewer2Page } from './backup-viewer2.page';

@NgModule({ imports: [BackupViewer2Page, RouterModule.forChild([{ path: '', component: BackupViewer2Page }])] })
export class BackupViewer2PageModule {}
