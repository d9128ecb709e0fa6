import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { PoapDetailPage } from './poap-detail.page';

@NgModule({ imports: [PoapDetailPage, RouterModule.forChild([{ path: '', component: PoapDetailPage }])] })
export class PoapDetailPageModule {}
