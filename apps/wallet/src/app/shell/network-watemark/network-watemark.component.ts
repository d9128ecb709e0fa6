import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { Platform } from '@ionic/angular/platform';
import { combineLatest, first, from, map, of, startWith, switchMap } from 'rxjs';
import { ChainType, getChainTypeFromNetwork } from '../../../config/chain-types';
import { UserService } from '../../core/account/user.service';
import { ZerlinService } from '../../core/account/zerlin.service';
import { FeatureFlipService } from '../../core/platform/feature-flip.service';
import { PageNetwork } from '../../core/platform/page-network';

/** A ribbon over each certificate of the test chains, and over the other pages while the wallet is on these chains. */
@Component({
  selector: 'network-watemark',
  template: `
    @if (isTestNetMode()) {
      <div class="band">Demo<small>testnet</small></div>
    }
  `,
  styleUrl: './network-watemark.component.scss',
})
export class NetworkWatemarkComponent {
  private readonly featureFlips = inject(FeatureFlipService);
  private readonly pageNetwork = inject(PageNetwork);
  private readonly user = inject(UserService);
  private readonly zerlin = inject(ZerlinService);

  /** Undefined until the wallet has opened. */
  private readonly $chainTypeOfWallet = this.zerlin.$walletInitialize.pipe(
    first(),
    switchMap(() => this.user.$chainType.get()),
    startWith(undefined),
  );

  protected readonly isTestNetMode = toSignal(
    from(inject(Platform).ready()).pipe(
      switchMap(() =>
        combineLatest([this.featureFlips.$isFeatureFlip('hideNetworkBanner'), this.pageNetwork.$current]),
      ),
      switchMap(([isHidden, network]) => {
        if (isHidden) return of(undefined);
        return network ? of(getChainTypeFromNetwork(network)) : this.$chainTypeOfWallet;
      }),
      map((chainType) => chainType === ChainType.testnet),
    ),
  );
}
