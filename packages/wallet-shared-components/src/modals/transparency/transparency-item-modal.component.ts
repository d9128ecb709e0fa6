import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { BrandTextComponent } from '../../common/brand-text.component';
import { CustomizableModalWrapperComponent } from '../../common/customizable-modal-wrapper.component';
import type { TransparencyItem } from '../../display/entries';
import { LinkListComponent } from '../../passport/details/link-list.component';
import type { GalleryItem } from '../../passport/media/gallery';
import { loadPhotoViewer } from '../../passport/media/load-photo-viewer';
import { PhotoViewerComponent } from '../../passport/media/photo-viewer.component';
import { PictureComponent } from '../../passport/media/picture.component';
import { PlayerComponent } from '../../passport/media/player.component';
import { ThumbnailsComponent } from '../../passport/media/thumbnails.component';
import { LoaderService } from '../../services/loader.service';
import { ModalHeaderComponent } from '../modal-header.component';
import { transparencyGallery } from './transparency-gallery';

/** One statement about how a product was made, with its pictures, films and links. */
@Component({
  selector: 'app-transparency-item-modal',
  imports: [
    BrandTextComponent,
    CustomizableModalWrapperComponent,
    LinkListComponent,
    ModalHeaderComponent,
    PhotoViewerComponent,
    PictureComponent,
    PlayerComponent,
    ThumbnailsComponent,
    TranslatePipe,
  ],
  templateUrl: './transparency-item-modal.component.html',
  styleUrl: './transparency-item-modal.component.scss',
})
export class TransparencyItemModalComponent {
  readonly transparencyItem = input.required<TransparencyItem>();
  readonly openBrowser = input.required<(url: string) => unknown>();

  protected readonly gallery = computed(() => transparencyGallery(this.transparencyItem()));
  protected readonly selected = linkedSignal<GalleryItem | undefined>(() => this.gallery()[0]);
  protected readonly links = computed(() => (this.transparencyItem().externalContents ?? []).filter(({ url }) => url));
  protected readonly loadedPicture = signal<string | undefined>(undefined);
  protected readonly zoomed = signal<string | undefined>(undefined);

  private readonly loader = inject(LoaderService);

  protected async enlarge(url: string): Promise<void> {
    await this.loader.load(loadPhotoViewer);
    this.zoomed.set(url);
  }
}
