import { NgModule, inject } from '@angular/core';
import { Router, RouterModule, type CanActivateFn } from '@angular/router';
import { ChatPage } from './chat.page';

/** The route `chat` names no certificate, so it leads to the list of all messages. */
const namesCertificate: CanActivateFn = ({ paramMap }) =>
  paramMap.has('certificateId') || inject(Router).parseUrl('/tab/noti');

@NgModule({
  imports: [ChatPage, RouterModule.forChild([{ path: '', canActivate: [namesCertificate], component: ChatPage }])],
})
export class ChatPageModule {}
