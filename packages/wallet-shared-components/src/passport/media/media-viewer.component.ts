import { Component, computed, inject, input, linkedSignal, output, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { injectIsDisplayed } from '../../common/inject-is-displayed';
import { onReconnection } from '../../common/reconnections';
import { MissingPartComponent } from './missing-part.component';
import { ImageSourcePipe } from '../../pipes/pipes';
import { LoaderService } from '../../services/loader.service';
import type { GalleryItem } from './gallery';
import { loadPhotoViewer } from './load-photo-viewer';
import { MediaFailureComponent } from './media-failure.component';
import { ModelViewerComponent } from './model-viewer.component';
import { PhotoViewerComponent } from './photo-viewer.component';
import { PictureComponent } from './picture.component';
import { PlayerComponent } from './player.component';

/** The passport's main box: the selected picture, 3D model, video or YouTube player. */
@Component({
  selector: 'lib-media-viewer',
  imports: [
    ImageSourcePipe,
    MediaFailureComponent,
    MissingPartComponent,
    ModelViewerComponent,
    PhotoViewerComponent,
    PictureComponent,
    PlayerComponent,
    TranslatePipe,
  ],
  templateUrl: './media-viewer.component.html',
  styleUrl: './media-viewer.component.scss',
})
export class MediaViewerComponent {
  readonly item = input.required<GalleryItem | undefined>();
  readonly productName = input.required<string>();
  readonly arAssets = input.required<string[]>();
  readonly openInAr = output<string>();

  protected readonly hightlightPicture = computed(() => this.urlOf('picture') ?? this.urlOf('arPreview'));
  protected readonly embedURL = computed(() => this.urlOf('youtube'));
  protected readonly selectedVideo = computed(() => (this.item()?.kind === 'video' ? this.item() : undefined));
  protected readonly selected3dModel = computed(() => {
    const url = this.urlOf('3dModel');
    return url === undefined ? undefined : { asset: { url } };
  });

  /** Offered over the first picture and the first AR preview. Of several assets, the last is the one that opens. */
  protected readonly arAsset = computed(() =>
    this.hightlightPicture() !== undefined && this.item()?.index === 0 ? this.arAssets().at(-1) : undefined,
  );

  protected readonly videoFailed = linkedSignal(() => !this.selectedVideo()?.url);
  protected readonly loadedPicture = signal<string | undefined>(undefined);
  protected readonly zoomed = signal<string | undefined>(undefined);

  protected readonly isDisplayed = injectIsDisplayed();
  private readonly loader = inject(LoaderService);

  constructor() {
    onReconnection(() => this.videoFailed.set(!this.selectedVideo()?.url));
  }

  protected async enlarge(url?: string): Promise<void> {
    await this.loader.load(loadPhotoViewer);
    this.zoomed.set(url);
  }

  private urlOf(kind: GalleryItem['kind']): string | undefined {
    const item = this.item();
    return item?.kind === kind ? item.url : undefined;
  }
}
