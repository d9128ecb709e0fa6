import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { loadLook } from '../../../core/platform/load-look';
import { NotiPage } from './noti.page';

const loadNewList = loadLook('newNotificationsPage', () => import('./notifications-new.component'));

@NgModule({
  imports: [NotiPage, RouterModule.forChild([{ path: '', canActivate: [loadNewList], component: NotiPage }])],
})
export class NotiPageModule {}
