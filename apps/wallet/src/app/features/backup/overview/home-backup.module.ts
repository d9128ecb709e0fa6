import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { HomeBackupPage } from './home-backup.page';

@NgModule({ imports: [HomeBackupPage, RouterModule.forChild([{ path: '', component: HomeBackupPage }])] })
export class HomeBackupPageModule {}
