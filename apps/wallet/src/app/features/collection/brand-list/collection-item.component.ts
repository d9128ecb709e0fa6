import { AsyncPipe } from '@angular/common';
import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { FadeInDirective, ImageProxyPipe, defaultImages } from '@zerlinprivate/wallet-shared-components/brand';

/** The tile of a brand in the redesigned collection. Its list handles the tap. */
@Component({
  selector: 'app-collection-item',
  imports: [AsyncPipe, FadeInDirective, ImageProxyPipe, TranslatePipe],
  template: `
    <button type="button">
      <span class="header">
        <img
          alt=""
          loading="lazy"
          [libFadeIn]="(isApproved() && header().image) || defaultImages.logoSquare | imageProxy | async"
          [fallback]="defaultImages.logoSquare"
          [isProvisional]="isProvisional()"
        />
        <span>
          <strong>{{ header().title || ('brand_list.brand_missing_name' | translate) }}</strong>
          @if (isUnchecked()) {
            <span class="hint">{{ 'CertificateInfos.view.notChecked' | translate }}</span>
          } @else if (isApproved() === false) {
            <span class="warning">{{ 'CertificateInfos.view.notVerified' | translate }}</span>
          }
        </span>
      </span>
      <span class="picture">
        <img
          alt=""
          loading="lazy"
          [libFadeIn]="(isApproved() && backgroundImage()) || defaultImages.brandCollection | imageProxy | async"
          [fallback]="defaultImages.brandCollection"
          [isProvisional]="isProvisional()"
        />
        <span class="count">
          @if (isRefreshing()) {
            {{ 'BrandList.brandIsRefreshing' | translate }}
          } @else {
            X {{ count() }}
          }
        </span>
      </span>
    </button>
  `,
  styleUrl: './collection-item.component.scss',
  host: { '[class.last]': 'isLast()' },
})
export class CollectionItemComponent {
  /** The brand's name, and the address of its round logo. */
  readonly header = input.required<{ title?: string; image?: string }>();
  readonly backgroundImage = input<string>();
  /** Undefined while not known. Only an approved brand's pictures are loaded. */
  readonly isApproved = input<boolean>();
  /** The tile says that nobody has checked the brand, in place of a warning. */
  readonly isUnchecked = input(false);
  readonly count = input.required<number>();
  /** The tile says that the list is being refreshed, in place of the count. */
  readonly isRefreshing = input(false);
  readonly isLast = input(false);

  protected readonly defaultImages = defaultImages;
  protected readonly isProvisional = computed(() => this.isApproved() === undefined && !this.isUnchecked());
}
