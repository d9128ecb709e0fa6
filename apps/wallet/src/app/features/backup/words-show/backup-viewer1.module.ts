import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { BackupViewer1Page } from './backup-viewer1.page';

@NgModule({ imports: [BackupViewer1Page, RouterModule.forChild([{ path: '', component: BackupViewer1Page }])] })
export class BackupViewer1PageModule {}
