import { DOCUMENT, Injectable, inject } from '@angular/core';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { getChainTypeFromNetwork } from '../../../../config/chain-types';
import { environment } from '../../../../environments/environment';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { WhatPlatformService } from '../../../core/platform/what-platform.service';
import { getChainFromWhitelabelHostname } from '../whitelabel-hosts';

/** Admits only the web edition, and switches to the chain type that the link's host belongs to. */
@Injectable({ providedIn: 'root' })
export class IsPWAAndSwitchNetworkGuard {
  private readonly loader = inject(LoaderService);
  private readonly location = inject(DOCUMENT).location;
  private readonly whatPlatform = inject(WhatPlatformService);
  private readonly zerlin = inject(ZerlinService);

  canActivate(): boolean {
    if (!this.whatPlatform.isPWA()) return false;
    this.loader.showLoader(); // the product page dismisses it
    const network = getChainFromWhitelabelHostname(this.location.hostname);
    const chainType = getChainTypeFromNetwork(network);
    if (chainType && network !== environment.network) this.zerlin.switchChainType(chainType);
    return true;
  }
}
