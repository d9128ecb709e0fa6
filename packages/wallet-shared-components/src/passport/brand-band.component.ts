import { AsyncPipe, NgTemplateOutlet } from '@angular/common';
import { Component, computed, input, linkedSignal, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { FadeInDirective } from '../common/fade-in.directive';
import { commonPlaceHolder, type CertificateDisplay } from '../display/certificate-display';
import { ImageProxyPipe, ImageSourcePipe } from '../pipes/pipes';

/** The top of the passport: the brand's logo, on a background picture that reaches down behind the media. */
@Component({
  selector: 'lib-brand-band',
  imports: [AsyncPipe, FadeInDirective, ImageProxyPipe, ImageSourcePipe, NgTemplateOutlet, TranslatePipe],
  template: `
    <div class="band">
      @if (background(); as picture) {
        <img [libFadeIn]="picture | imageSrc" alt="" />
      }
    </div>
    @let label = brandName() || ('CertificateInfos.view.brand' | translate);
    @if (isButton()) {
      <button type="button" class="brand" [attr.aria-label]="label" (click)="openBrand.emit()">
        <ng-container [ngTemplateOutlet]="brand" />
      </button>
    } @else {
      <div role="img" class="brand" [attr.aria-label]="label">
        <ng-container [ngTemplateOutlet]="brand" />
      </div>
    }
    <ng-template #brand>
      @if (!hasLogo()) {
        <span>{{ brandName() }}</span>
      }
      @if (logo() | imageSrc | imageProxy | async; as source) {
        <img [libFadeIn]="source" alt="" [hidden]="!hasLogo()" (load)="hasLogo.set(true)" />
      }
    </ng-template>
  `,
  styleUrl: './brand-band.component.scss',
})
export class BrandBandComponent {
  readonly record = input.required<CertificateDisplay>();
  /** Whether the logo leads to the brand's page. */
  readonly isButton = input.required<boolean>();
  readonly openBrand = output();

  protected readonly brandName = computed(() => this.record().brandName);
  protected readonly background = computed(() => this.record().itemBackgroundPicture);
  protected readonly logo = computed(() => {
    const { brandName, brandLogoHeaderReversed: logo } = this.record();
    return brandName && logo === commonPlaceHolder.brandLogoHeaderReversed ? '' : logo; // it would hide the name
  });
  /** The brand's name stands in until the logo has loaded. */
  protected readonly hasLogo = linkedSignal({ source: this.logo, computation: () => false });
}
