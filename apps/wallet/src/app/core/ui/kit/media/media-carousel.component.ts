import { AsyncPipe } from '@angular/common';
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  afterRenderEffect,
  computed,
  inject,
  input,
  linkedSignal,
  output,
  viewChild,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { PictureComponent } from '@zerlinprivate/wallet-shared-components/passport';
import { FadeInDirective, ImageProxyPipe } from '@zerlinprivate/wallet-shared-components/tiles';
import { singleFlight } from '../../../helpers/single-flight';
import { messageOfFailure } from '../../../platform/failures';
import { CarouselDirective } from '../../carousel.directive';
import { OpenFileService } from '../../open-file.service';
import { IconComponent, type IconConfig } from '../icon.component';
import { BackgroundStylePipe, isFilm } from './background-style.pipe';
import { slidesOf, type FullscreenRequest, type MediaCarouselItem } from './media-carousel-item';
import { MediaSlideComponent } from './media-slide.component';

const glyph = (name: IconConfig['name'], fontSize = 24): IconConfig => ({
  name,
  fontSize,
  color: '#fff',
  backgroundColor: 'transparent',
});

/** A product's media, to be swiped through. With a single one, the library for swiping is not loaded. */
@Component({
  selector: 'app-media-carousel',
  imports: [
    AsyncPipe,
    BackgroundStylePipe,
    CarouselDirective,
    FadeInDirective,
    IconComponent,
    ImageProxyPipe,
    MediaSlideComponent,
    PictureComponent,
    TranslatePipe,
  ],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './media-carousel.component.html',
  styleUrl: './media-carousel.component.scss',
  host: { '[class.fullscreen]': 'isFullscreen()', '(click)': 'onTap()' },
})
export class MediaCarouselComponent {
  readonly carouselItems = input.required<readonly MediaCarouselItem[]>();
  readonly isFullscreen = input(false);
  /** Counts slides, not items. */
  readonly currentMediaIndex = input(0);
  /** The address of a picture behind the slides. */
  readonly itemBackgroundPicture = input<string>();
  readonly openFullscreen = output<FullscreenRequest>();
  readonly currentMediaIndexChange = output<number>();

  private readonly files = inject(OpenFileService);
  private readonly toaster = inject(ToasterService);
  private readonly carousel = viewChild(CarouselDirective);

  protected readonly slides = computed(() => slidesOf(this.carouselItems()));
  protected readonly index = linkedSignal(() => this.currentMediaIndex());
  private readonly current = computed(() => this.slides()[this.index()]);
  protected readonly isModel = computed(() => this.current()?.type === '3dModel');

  /** A model and YouTube's player take the touches that would swipe. */
  protected readonly hasArrows = computed(() => this.isModel() || this.current()?.type === 'youtube');

  protected readonly isBlack = computed(() =>
    this.isFullscreen() ? !this.itemBackgroundPicture() : isFilm(this.current()?.type),
  );
  /** What "View in AR" opens. The first slide also offers the asset that has no slide of its own. */
  protected readonly arAsset = computed(() => {
    const { type, url } = this.current() ?? {};
    if (type === 'AR') return url;
    return this.index() === 0
      ? this.carouselItems().findLast((item) => item.type === 'ARPrimaryAsset')?.url
      : undefined;
  });

  protected readonly icons = {
    ar: glyph('icon-ar'),
    enlarge: glyph('icon-extend'),
    next: glyph('icon-chevron-right'),
    previous: glyph('icon-chevron-left'),
  };

  constructor() {
    afterRenderEffect(() => this.carousel()?.show(this.currentMediaIndex()));
  }

  protected onSlideChange(index: number): void {
    this.index.set(index);
    this.currentMediaIndexChange.emit(index);
  }

  /** A tap on a model turns it. */
  protected onTap(): void {
    if (!this.isModel()) this.requestFullscreen();
  }

  protected requestFullscreen(): void {
    this.openFullscreen.emit({ isFullscreen: true, currentMediaIndex: this.index() });
  }

  protected readonly viewInAr = singleFlight(async (url: string): Promise<void> => {
    try {
      await this.files.open(url);
    } catch (error) {
      console.warn('error while opening AR ', error);
      this.toaster.alert({ message: messageOfFailure(error) });
    }
  });
}
