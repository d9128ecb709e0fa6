import { Component } from '@angular/core';
import { ChatLegacyComponent } from './chat-legacy.component';

/** The messages about one certificate. */
@Component({ selector: 'app-chat', imports: [ChatLegacyComponent], template: '<app-chat-legacy />' })
export class ChatPage {}
