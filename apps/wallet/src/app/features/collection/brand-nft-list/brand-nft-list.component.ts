import { AsyncPipe } from '@angular/common';
import { Component, computed, inject, input, output } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { FadeInDirective, ImageProxyPipe } from '@zerlinprivate/wallet-shared-components/tiles';
import { UserService } from '../../../core/account/user.service';
import { PendingNftService } from '../../certificates/promised/pending-nft.service';
import { ProductCardComponent, type ProductTile } from './product-card.component';

/** What the wallet holds of one brand, under the brand's logo. */
@Component({
  selector: 'app-brand-nft-list',
  imports: [AsyncPipe, FadeInDirective, ImageProxyPipe, ProductCardComponent, TranslatePipe],
  templateUrl: './brand-nft-list.component.html',
  styleUrl: './brand-nft-list.component.scss',
})
export class BrandNftListComponent {
  readonly isLoading = input(false);
  /** Undefined entries are skipped. While loading, each entry is drawn as a skeleton card. */
  readonly subProducts = input<readonly (ProductTile | undefined)[]>([undefined, undefined]);
  /** Undefined while not known, which keeps its place free. An empty text takes none. */
  readonly brandLogo = input<string>();
  readonly brandId = input<string>();
  readonly brandName = input<string>();
  readonly brandsCount = input(0);

  readonly brandClick = output();
  /** Emits the whole item, since two networks can have the same id. */
  readonly productClick = output<ProductTile>();

  private readonly pending = inject(PendingNftService);
  private readonly chainType = toSignal(inject(UserService).$chainType.get());

  private readonly products = computed(() => this.subProducts().filter((product) => !!product));
  protected readonly notScannedProduct = computed(() => this.products().filter(({ scanned }) => !scanned));
  protected readonly scannedProduct = computed(() => this.products().filter(({ scanned }) => scanned));

  /** Looks it up for a tile that doesn't say itself whether it is pending. */
  protected isPending({ certificateId, isPending }: ProductTile): boolean {
    return isPending ?? this.pending.isPendingNft(certificateId, this.chainType());
  }
}
