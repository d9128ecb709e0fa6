import { Component, computed, input } from '@angular/core';
import { ModelViewerComponent } from '@zerlinprivate/wallet-shared-components/model-viewer';
import { injectIsDisplayed } from '@zerlinprivate/wallet-shared-components/passport';
import type { MediaCarouselItem } from './media-carousel-item';

/** A slide with a 3D model. Place it once it is to be seen: it loads a large library. */
@Component({
  selector: 'app-three-dimensions-media',
  imports: [ModelViewerComponent],
  template: `
    @if (isDisplayed()) {
      <lib-model-viewer [selected3dModel]="model()" [poster]="media().preview" [isChosen]="isCurrent()" />
    }
  `,
  styles: `
    :host {
      display: block;
      width: 100%;
      height: 100%;
      max-height: 415px;
    }
  `,
})
export class ThreeDimensionsMediaComponent {
  readonly media = input.required<MediaCarouselItem>();
  readonly isCurrent = input(true);

  protected readonly isDisplayed = injectIsDisplayed();
  protected readonly model = computed(() => ({ asset: { url: this.media().url } }));
}
