import { DOCUMENT, Injectable, inject } from '@angular/core';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { getChainTypeFromNetwork } from '../../../../config/chain-types';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { WhatPlatformService } from '../../../core/platform/what-platform.service';

/** Admits only the web edition, and switches to the chain type that the link's host belongs to. */
@Injectable({ providedIn: 'root' })
export class IsPWAAndSwitchNetworkGuard {
  private readonly loader = inject(LoaderService);
  private readonly location = inject(DOCUMENT).location;
  private readonly whatPlatform = inject(WhatPlatformService);
  private readonly zerlin = inject(ZerlinService);

  async canActivate(): Promise<boolean> {
    if (!this.whatPlatform.isPWA()) return false;
    this.loader.showLoader(); // the product page dismisses it
    try {
      const wallet = await this.zerlin.waitForWallet();
      wallet.utils.readLink(this.location.href);
    } catch (error) {
      // An error with a `chain` means that the link's host belongs to another network. The page shows any other error.
      const chain = (error as { chain?: unknown } | undefined)?.chain;
      const chainType = getChainTypeFromNetwork(chain);
      if (!chainType) return true;
      console.warn('chain', chain);
      console.warn('handleLink ##  Switching chain');
      this.zerlin.switchChainType(chainType);
    }
    return true;
  }
}
