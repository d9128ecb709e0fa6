import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { Platform } from '@ionic/angular/platform';
import { combineLatest, from, map, switchMap } from 'rxjs';
import { ChainType } from '../../../config/chain-types';
import { UserService } from '../../core/account/user.service';
import { ZerlinService } from '../../core/account/zerlin.service';
import { FeatureFlipService } from '../../core/platform/feature-flip.service';

/** A ribbon over every page while the wallet is on the test chains. */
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
  private readonly user = inject(UserService);
  private readonly zerlin = inject(ZerlinService);

  protected readonly isTestNetMode = toSignal(
    from(inject(Platform).ready()).pipe(
      switchMap(() =>
        combineLatest([
          this.featureFlips.$isFeatureFlip('hideNetworkBanner'),
          this.user.$chainType.get(),
          this.zerlin.$walletInitialize, // hidden until the wallet has opened
        ]),
      ),
      map(([isHidden, chainType]) => chainType === ChainType.testnet && !isHidden),
    ),
  );
}
