import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  resource,
  untracked,
} from '@angular/core';
import type { ModelViewerElement } from '@google/model-viewer';
import { TranslatePipe } from '@ngx-translate/core';
import { LoadingSpinnerComponent } from '../../common/loading-spinner.component';
import { onReconnection } from '../../common/reconnections';
import { MissingPartComponent } from './missing-part.component';
import type { AssetPair } from '../../display';
import { ImageSourcePipe } from '../../pipes/pipes';
import { MediaFailureComponent } from './media-failure.component';
import { PictureComponent } from './picture.component';

/** Defines `<model-viewer>`. Without `decoders` it would fetch those for compressed models from a third party. */
async function defineModelViewer(decoders: string): Promise<true> {
  if (!customElements.get('model-viewer')) {
    const at = new URL(decoders, document.baseURI).href;
    Object.assign(self, { ModelViewerElement: { dracoDecoderLocation: at, ktx2TranscoderLocation: at } });
    await import('@google/model-viewer');
  }
  return true;
}

/** How often each model has failed to load, by its address. */
const failures = new Map<string, number>();

/** The library takes a model that has failed for an empty one, and loads it again only by another address. */
const untriedAddress = (url: string): string => (failures.has(url) ? `${url}#${failures.get(url)}` : url);

/**
 * A 3D model that turns by itself and can be turned by hand. It fills its host. One that has failed is loaded again when
 * it is chosen, the device is back online or the user returns.
 */
@Component({
  selector: 'lib-model-viewer',
  imports: [LoadingSpinnerComponent, MediaFailureComponent, MissingPartComponent, PictureComponent, TranslatePipe],
  providers: [ImageSourcePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @if (library.error()) {
      <lib-missing-part />
    } @else if (state() === 'failed') {
      <lib-media-failure />
    } @else {
      @if (library.hasValue()) {
        <model-viewer
          #viewer
          [attr.src]="address() || null"
          [attr.alt]="'CertificateInfos.view.3dModel' | translate"
          camera-controls
          auto-rotate
          auto-rotate-delay="300"
          rotation-per-second="12deg"
          loading="eager"
          interaction-prompt="none"
          field-of-view="20deg"
          touch-action="pan-y"
          (load)="present(viewer)"
          (error)="fail()"
        >
          <div slot="progress-bar"></div>
        </model-viewer>
      }
      @if (state() === 'loading') {
        @if (poster(); as picture) {
          <lib-picture [url]="picture" />
        } @else {
          <lib-loading-spinner [loading]="true" [fullScreen]="false" background="transparent" />
        }
      }
    }
  `,
  styles: `
    :host,
    model-viewer {
      position: relative;
      display: block;
      width: 100%;
      height: 100%;
    }

    lib-picture {
      position: absolute;
      inset: 0;
    }

    lib-loading-spinner {
      position: absolute;
      inset: calc(50% - 32px);
    }
  `,
})
export class ModelViewerComponent {
  readonly selected3dModel = input<AssetPair | null>(null);
  /** A picture to show while the model is loading, in place of a spinner. */
  readonly poster = input<string>();
  /** Whether it is what the user looks at, of several media that stay in the page. */
  readonly isChosen = input(true);

  private readonly decoders = inject(ImageSourcePipe).transform('assets/decoders/');
  protected readonly library = resource({ loader: () => defineModelViewer(this.decoders) });
  private readonly url = computed(() => this.selected3dModel()?.asset?.url ?? '');
  protected readonly address = linkedSignal(() => untriedAddress(this.url()));
  /** Without a model it waits for one. */
  protected readonly state = linkedSignal<'loading' | 'shown' | 'failed'>(() =>
    this.address() || !this.selected3dModel() ? 'loading' : 'failed',
  );

  constructor() {
    const retry = (): void => {
      if (this.library.error()) this.library.reload();
      if (this.state() === 'failed') this.address.set(untriedAddress(this.url()));
    };
    onReconnection(retry);
    effect(() => {
      if (this.isChosen()) untracked(retry);
    });
  }

  protected fail(): void {
    const url = this.url();
    failures.set(url, (failures.get(url) ?? 0) + 1);
    this.state.set('failed');
  }

  /** Each model starts from the same view, however the previous one was turned, and turns after the delay. */
  protected present(element: HTMLElement): void {
    const viewer = element as ModelViewerElement;
    viewer.autoRotate = false; // the library counts the delay from the last time that this was switched on
    viewer.autoRotate = true;
    viewer.cameraOrbit = '0deg 75deg 105%';
    viewer.resetTurntableRotation(0);
    viewer.play();
    this.state.set('shown');
  }
}
