import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FeatureFlipService } from '../../../core/platform/feature-flip.service';
import { ChatLegacyComponent } from './chat-legacy.component';
import { ChatNewComponent } from './chat-new.component';

/** The messages about one certificate, in their legacy look or in the redesigned one. */
@Component({
  selector: 'app-chat',
  imports: [ChatLegacyComponent, ChatNewComponent],
  template: `
    <div class="ion-page">
      @switch (isRedesigned()) {
        @case (false) {
          <app-chat-legacy />
        }
        @case (true) {
          @defer (on immediate) {
            <app-chat-new />
          }
        }
      }
    </div>
  `,
})
export class ChatPage {
  protected readonly isRedesigned = toSignal(inject(FeatureFlipService).$isFeatureFlip('newNotificationsPage'));
}
