import { AsyncPipe } from '@angular/common';
import { Component, computed, input, linkedSignal, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { FadeInDirective } from '../common/fade-in.directive';
import { commonPlaceHolder, type CertificateDisplay } from '../display/certificate-display';
import { ImageProxyPipe, ImageSourcePipe } from '../pipes/pipes';

/** The top of the passport: the brand's logo, on a background picture that reaches down behind the media. */
@Component({
  selector: 'lib-brand-band',
  imports: [AsyncPipe, FadeInDirective, ImageProxyPipe, ImageSourcePipe, TranslatePipe],
  template: `
    <div class="band">
      @if (hasBackground()) {
        <img [libFadeIn]="background() | imageSrc" alt="" (error)="hasBackground.set(false)" />
      }
    </div>
    <button
      type="button"
      [attr.aria-label]="brandName() || ('CertificateInfos.view.brand' | translate)"
      (click)="openBrand.emit()"
    >
      @if (!hasLogo()) {
        <span>{{ brandName() }}</span>
      }
      @if (logo() | imageSrc | imageProxy | async; as source) {
        <img [src]="source" alt="" [hidden]="!hasLogo()" (load)="hasLogo.set(true)" />
      }
    </button>
  `,
  styleUrl: './brand-band.component.scss',
})
export class BrandBandComponent {
  readonly record = input.required<CertificateDisplay>();
  readonly openBrand = output();

  protected readonly brandName = computed(() => this.record().brandName);
  protected readonly background = computed(() => this.record().itemBackgroundPicture);
  protected readonly logo = computed(() => {
    const { brandName, brandLogoHeaderReversed: logo } = this.record();
    return brandName && logo === commonPlaceHolder.brandLogoHeaderReversed ? '' : logo; // it would hide the name
  });
  protected readonly hasBackground = linkedSignal(() => !!this.background());
  /** The brand's name stands in until the logo has loaded. */
  protected readonly hasLogo = linkedSignal({ source: this.logo, computation: () => false });
}
