import { AsyncPipe } from '@angular/common';
import { Component, computed, inject, input, output } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonSkeletonText } from '@ionic/angular/ion-skeleton-text';
import { TranslatePipe } from '@ngx-translate/core';
import { PipeModule, type ProductListItem } from '@zerlinprivate/wallet-shared-components';
import { UserService } from '../../../core/account/user.service';
import { PendingNftService } from '../../certificates/pending-nft.service';

/** What the wallet holds of one brand, under the brand's logo. */
@Component({
  selector: 'app-brand-nft-list',
  imports: [AsyncPipe, IonSkeletonText, PipeModule, TranslatePipe],
  templateUrl: './brand-nft-list.component.html',
  styleUrl: './brand-nft-list.component.scss',
})
export class BrandNftListComponent {
  readonly isLoading = input(false);
  /** An entry that could not be read is undefined. While loading, each entry is drawn as a skeleton card. */
  readonly subProducts = input<readonly (ProductListItem | undefined)[]>([undefined, undefined]);
  readonly brandLogo = input<string>();
  readonly brandId = input<string>();
  readonly brandName = input<string>();
  readonly brandsCount = input(0);

  readonly brandClick = output();
  readonly productClick = output<ProductListItem['certificateId']>();

  private readonly pending = inject(PendingNftService);
  private readonly chainType = toSignal(inject(UserService).$chainType.get());

  private readonly products = computed(() => this.subProducts().filter((product) => !!product));
  protected readonly notScannedProduct = computed(() => this.products().filter(({ scanned }) => !scanned));
  protected readonly scannedProduct = computed(() => this.products().filter(({ scanned }) => scanned));

  /** Evaluated at every change detection, since the claim may have completed. */
  protected isPending({ certificateId }: ProductListItem): boolean {
    return this.pending.isPendingNft(certificateId, this.chainType());
  }
}
