import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FeatureFlipService } from '../../core/platform/feature-flip.service';
import { LegacyTabComponent } from './legacy-tab.component';
import { NewTabComponent } from './new-tab.component';

/**
 * The tab area: the pages of the tabs, above their bar. A deferred look is shown some frames later: until then the
 * placeholder tells `firstPagePainted` that there is no page yet.
 */
@Component({
  selector: 'app-tab',
  imports: [LegacyTabComponent, NewTabComponent],
  template: `
    @switch (isRedesigned()) {
      @case (true) {
        @defer (on immediate) {
          <new-app-tab />
        } @placeholder {
          <div class="ion-page-invisible"></div>
        }
      }
      @case (false) {
        <legacy-app-tab />
      }
    }
  `,
})
export class TabPage {
  /** Undefined until the flips have been read: neither look may show before the other. */
  protected readonly isRedesigned = toSignal(inject(FeatureFlipService).$isFeatureFlip('newCollectionsList'));
}
