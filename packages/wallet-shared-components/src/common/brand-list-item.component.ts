import { AsyncPipe } from '@angular/common';
import { Component, computed, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { CertificateSummary } from '@zerlin/zerlinjs';
import { brandDisplayMapper, brandName, type BrandIdentity } from '../display/brand';
import { defaultImages } from '../display/default-images';
import { ImageProxyPipe } from '../pipes/pipes';
import { FadeInDirective } from './fade-in.directive';

/** A brand's tile: its home picture, its name, and how many of its certificates the wallet holds. */
@Component({
  selector: 'lib-brand-list-item',
  imports: [AsyncPipe, FadeInDirective, ImageProxyPipe, TranslatePipe],
  templateUrl: './brand-list-item.component.html',
  styleUrl: './brand-list-item.component.scss',
})
export class BrandListItemComponent {
  readonly brandIdentity = input<BrandIdentity>();
  /** Undefined while not known. The pictures of a brand that is not approved could be of any size, and show anything. */
  readonly isApproved = input<boolean>();
  /** The tile says that nobody has checked the brand, in place of a warning. */
  readonly isUnchecked = input(false);
  readonly count = input<number>();
  /** Shown in place of the count. */
  readonly overrideCountWithMsg = input<string>();
  /** They decide whether the count says "NFTs" or "Articles". */
  readonly certificates = input<readonly Pick<CertificateSummary, 'content'>[]>();

  /** Emits the brand's address. */
  readonly clickOnBrand = output<string>();

  protected readonly defaultImages = defaultImages;
  protected readonly isProvisional = computed(() => this.isApproved() === undefined && !this.isUnchecked());
  protected readonly brand = computed(() => brandDisplayMapper(this.brandIdentity(), this.count()));
  protected readonly name = computed(() => brandName(this.brandIdentity()));

  protected readonly countKey = computed(() => {
    const isNft = this.certificates()?.some(({ content }) =>
      [content?.data?.['subCategory'], content?.data?.['category']].includes('Digital Asset'),
    );
    if (this.brand().count > 1) return isNft ? 'BrandList.itemsNfts' : 'BrandList.items';
    return isNft ? 'BrandList.itemNft' : 'BrandList.item';
  });
}
