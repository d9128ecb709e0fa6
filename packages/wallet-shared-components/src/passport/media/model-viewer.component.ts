import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, input, linkedSignal, resource } from '@angular/core';
import type { ModelViewerElement } from '@google/model-viewer';
import { TranslatePipe } from '@ngx-translate/core';
import { LoadingSpinnerComponent } from '../../common/loading-spinner.component';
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

/** A 3D model that turns by itself and can be turned by hand. It fills its host. */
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
          [attr.src]="url()"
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
          (error)="state.set('failed')"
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

  private readonly decoders = inject(ImageSourcePipe).transform('assets/decoders/');
  protected readonly library = resource({ loader: () => defineModelViewer(this.decoders) });
  protected readonly url = computed(() => this.selected3dModel()?.asset?.url);
  protected readonly state = linkedSignal<'loading' | 'shown' | 'failed'>(() => (this.url() ? 'loading' : 'failed'));

  /** Each model starts from the same view, however the previous one was turned. */
  protected present(element: HTMLElement): void {
    const viewer = element as ModelViewerElement;
    viewer.cameraOrbit = '0deg 75deg 105%';
    viewer.resetTurntableRotation(0);
    viewer.play();
    this.state.set('shown');
  }
}
