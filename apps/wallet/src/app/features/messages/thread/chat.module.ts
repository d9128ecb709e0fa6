import { NgModule, inject } from '@angular/core';
import { Router, RouterModule, type CanActivateFn } from '@angular/router';
import { loadLook } from '../../../core/platform/load-look';
import { ChatPage } from './chat.page';

/** The route `chat` names no certificate, so it leads to the list of all messages. */
const namesCertificate: CanActivateFn = ({ paramMap }) =>
  paramMap.has('certificateId') || inject(Router).parseUrl('/tab/noti');

const loadNewThread = loadLook('newNotificationsPage', () => import('./chat-new.component'));

@NgModule({
  imports: [
    ChatPage,
    RouterModule.forChild([{ path: '', canActivate: [namesCertificate, loadNewThread], component: ChatPage }]),
  ],
})
export class ChatPageModule {}
