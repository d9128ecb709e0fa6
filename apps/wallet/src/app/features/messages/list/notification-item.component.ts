import { AsyncPipe } from '@angular/common';
import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { defaultImages, lineOf, pictureUrl } from '@zerlinprivate/wallet-shared-components/display';
import { ColonPipe, FadeInDirective, ImageProxyPipe, lightHtml } from '@zerlinprivate/wallet-shared-components/tiles';
import type { NotificationGroup } from './notifications-mapper';
import { TimeSinceMessagePipe } from './time-since-message.pipe';

/** A row of the message list: the newest message about one certificate. The list handles the tap. */
@Component({
  selector: 'app-notification-item',
  imports: [AsyncPipe, ColonPipe, FadeInDirective, ImageProxyPipe, TimeSinceMessagePipe, TranslatePipe],
  template: `
    <span class="picture">
      <img loading="lazy" alt="" [libFadeIn]="picture() | imageProxy | async" [fallback]="noPicture" />
    </span>
    <span class="row" [class.last]="isLast()">
      <span class="texts">
        <strong>{{ newest().productName }}</strong>
        @if (!newest().isAuthentic) {
          <span class="warning">{{ 'CertificateInfos.view.notVerified' | translate }}</span>
        }
        <span class="description">{{ description() }}</span>
      </span>
      <span class="side">
        <span>{{ newest().time | timeSinceMessage }}</span>
        @if (notification().unreadMessagesCount; as count) {
          <span class="count" role="img" [attr.aria-label]="('Notification.unread' | translate | colon) + count">
            {{ count }}
          </span>
        }
      </span>
    </span>
  `,
  styleUrl: './notification-item.component.scss',
})
export class NotificationItemComponent {
  readonly notification = input.required<NotificationGroup>();
  /** The last row has no line below it. */
  readonly isLast = input(false);

  protected readonly newest = computed(() => this.notification().items[0]!);
  protected readonly noPicture = defaultImages.logoSquare;
  protected readonly picture = computed(() => pictureUrl(this.newest().image) || this.noPicture);
  protected readonly description = computed(() => {
    const { isAuthentic, message = '', title = '' } = this.newest();
    return lineOf(isAuthentic ? wordsOf(title) || wordsOf(message) : title || message);
  });
}

/** A text without its markup, whose links and pictures don't belong into a button. */
function wordsOf(html: string): string {
  const spaced = lightHtml(html).replace(/<(?=\/?(?:br|div|h\d|li|p)\b)/gi, ' <');
  const { body } = new DOMParser().parseFromString(spaced, 'text/html'); // inert: it loads and runs nothing
  body.querySelectorAll('script, style').forEach((element) => element.remove());
  return body.textContent.trim();
}
