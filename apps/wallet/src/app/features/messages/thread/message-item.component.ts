import { AsyncPipe } from '@angular/common';
import { Component, computed, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { ExternalContent } from '@zerlinprivate/wallet-shared-components/display';
import { BrandTextComponent, FadeInDirective, ImageProxyPipe } from '@zerlinprivate/wallet-shared-components/tiles';
import { blackButton } from '../../../core/ui/kit/black-button';
import { ButtonComponent } from '../../../core/ui/kit/button.component';
import type { FullscreenRequest } from '../../../core/ui/kit/media/media-carousel-item';
import { PictureMediaComponent } from '../../../core/ui/kit/media/picture-media.component';
import { YoutubeMediaComponent } from '../../../core/ui/kit/media/youtube-media.component';
import type { EnrichedNotification } from '../enriched-notification';
import { messageMapper } from './message-mapper';
import { ReceptionTimePipe } from './reception-time.pipe';

/** One message of a thread, with its pictures, videos and links. */
@Component({
  selector: 'app-message-item',
  imports: [
    AsyncPipe,
    BrandTextComponent,
    ButtonComponent,
    FadeInDirective,
    ImageProxyPipe,
    PictureMediaComponent,
    ReceptionTimePipe,
    TranslatePipe,
    YoutubeMediaComponent,
  ],
  templateUrl: './message-item.component.html',
  styleUrl: './message-item.component.scss',
})
export class MessageItemComponent {
  readonly message = input.required<EnrichedNotification>();
  readonly isFirstUnreadMessage = input(false);

  readonly openFullscreen = output<FullscreenRequest>();
  readonly openLink = output<ExternalContent>();

  protected readonly view = computed(() => messageMapper(this.message()));
  protected readonly links = computed(() =>
    this.view().content.externalContents.map((link) => ({ link, button: blackButton(link.title || link.url!) })),
  );

  protected showMedia(currentMediaIndex: number): void {
    this.openFullscreen.emit({ isFullscreen: true, currentMediaIndex, messageId: String(this.message().id) });
  }
}
