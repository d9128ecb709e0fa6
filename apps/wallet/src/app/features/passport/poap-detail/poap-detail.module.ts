import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { loadLook } from '../../../core/platform/load-look';
import { PoapDetailPage } from './poap-detail.page';

const loadNewPassport = loadLook('newProductDetail', () => import('./poap-detail-new.component'));

@NgModule({
  imports: [
    PoapDetailPage,
    RouterModule.forChild([{ path: '', canActivate: [loadNewPassport], component: PoapDetailPage }]),
  ],
})
export class PoapDetailPageModule {}
