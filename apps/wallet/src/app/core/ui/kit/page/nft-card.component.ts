import { AsyncPipe } from '@angular/common';
import { Component, computed, input } from '@angular/core';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import type { Network } from '@zerlin/deployment';
import { FadeInDirective, ImageProxyPipe } from '@zerlinprivate/wallet-shared-components/tiles';
import { ChainIconComponent } from '../chain-icon.component';
import { urlEncodeParenthesis } from '../media/url-encode-parenthesis';

/** The tile of a product. Its list handles the tap. */
@Component({
  selector: 'app-nft-card',
  imports: [AsyncPipe, ChainIconComponent, FadeInDirective, ImageProxyPipe, IonSpinner, TranslatePipe],
  template: `
    <span class="picture">
      @if (picture() | imageProxy | async; as url) {
        <img loading="lazy" alt="" [libFadeIn]="url" />
      }
      @if (isPending()) {
        <span class="pending" data-e2e="brand-product-nft-pending-container">
          <ion-spinner name="crescent" aria-hidden="true" />
          {{ 'BrandProductList.pending' | translate }}
        </span>
      }
    </span>
    <app-chain-icon [network]="network()" />
    <span class="text">
      <span class="name">{{ name() }}</span>
    </span>
  `,
  styleUrl: './nft-card.component.scss',
  host: { 'data-e2e': 'brand-product-nft-card' },
})
export class NFTCardComponent {
  readonly imageUrl = input.required<string>();
  readonly name = input.required<string>();
  readonly network = input.required<Network>();
  /** Claimed, and not transferred yet. */
  readonly isPending = input(false);

  protected readonly picture = computed(() => urlEncodeParenthesis(this.imageUrl()));
}
