import {
  Component,
  DestroyRef,
  ElementRef,
  Injector,
  afterNextRender,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  output,
  untracked,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { PictureComponent, injectIsDisplayed } from '@zerlinprivate/wallet-shared-components/passport';
import { AuthorDoubtComponent } from '@zerlinprivate/wallet-shared-components/tiles';
import { wantsLessMotion } from '../../../helpers/reduced-motion';
import { topmostDialog } from '../../../helpers/topmost-dialog';
import { BackKey } from '../../../native/back-key';
import { IconComponent, type IconConfig } from '../icon.component';
import { slidesOf, type MediaCarouselItem } from './media-carousel-item';
import { MediaCarouselComponent } from './media-carousel.component';

/** The media over the whole screen. The page shows it in place of its content, and takes it away again. */
@Component({
  selector: 'app-media-carousel-fullscreen',
  imports: [AuthorDoubtComponent, IconComponent, MediaCarouselComponent, PictureComponent, TranslatePipe],
  templateUrl: './media-carousel-fullscreen.component.html',
  styleUrl: './media-carousel-fullscreen.component.scss',
  host: { role: 'dialog', tabindex: '-1', '[attr.aria-label]': 'name()', '(document:keydown.escape)': 'onEscape()' },
})
export class MediaCarouselFullscreenComponent {
  readonly carouselItems = input.required<readonly MediaCarouselItem[]>();
  readonly currentMediaIndex = input(0);
  /** What the media show, for screen readers. */
  readonly name = input.required<string>();
  readonly itemBackgroundPicture = input<string>();
  /** The slide that was shown last. */
  readonly closeFullscreen = output<number>();
  /** The slide of the tapped thumbnail. */
  readonly mediaClick = output<number>();

  private readonly injector = inject(Injector);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected readonly slides = computed(() => slidesOf(this.carouselItems()));
  protected readonly index = linkedSignal(() => this.currentMediaIndex());
  /** For screen readers. */
  protected readonly names: Partial<Record<MediaCarouselItem['type'], string>> = {
    picture: 'CertificateInfos.view.picture',
    video: 'CertificateInfos.view.video',
    youtube: 'CertificateInfos.view.video',
    '3dModel': 'CertificateInfos.view.3dModel',
    AR: 'ProductDetails.viewInAR',
  };
  protected readonly closeIcon: IconConfig = {
    name: 'icon-cancel',
    fontSize: 24,
    color: '#ffffff',
    backgroundColor: 'rgba(99, 100, 114, 0.3)',
    borderRadius: '12px',
  };

  constructor() {
    const stopListening = inject(BackKey).closeFirst(this.element, () => this.closeFullscreen.emit(this.index()));
    inject(DestroyRef).onDestroy(stopListening);
    afterNextRender(() => this.element.focus({ preventScroll: true }));
    const isDisplayed = injectIsDisplayed();
    // A page that is left, by a link for instance, shows its content when the user returns.
    effect(() => {
      if (!isDisplayed()) this.closeFullscreen.emit(untracked(this.index));
    });
  }

  protected onEscape(): void {
    // Ionic closes a dialog over the viewer.
    if (!topmostDialog(document)) this.closeFullscreen.emit(this.index());
  }

  protected onThumbnailTap(index: number): void {
    this.index.set(index);
    this.mediaClick.emit(index);
  }

  protected onSlideChange(index: number): void {
    this.index.set(index);
    afterNextRender(() => this.scrollToThumbnail(index), { injector: this.injector });
  }

  private scrollToThumbnail(index: number): void {
    const inline = index === 3 ? 'end' : index === this.slides().length / 2 ? 'start' : 'nearest';
    const behavior = wantsLessMotion() ? 'auto' : 'smooth';
    this.element.querySelectorAll('.thumbnail')[index]?.scrollIntoView({ behavior, block: 'nearest', inline });
  }
}
