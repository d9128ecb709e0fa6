import { DOCUMENT, Injectable, inject } from '@angular/core';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { getChainTypeFromNetwork } from '../../../../config/chain-types';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { WhatPlatformService } from '../../../core/platform/what-platform.service';

/** Lets the web edition's visitors see a certificate, on the network that its link names. */
@Injectable({ providedIn: 'root' })
export class IsPWAAndSwitchNetworkGuard {
  private readonly loader = inject(LoaderService);
  private readonly location = inject(DOCUMENT).location;
  private readonly whatPlatform = inject(WhatPlatformService);
  private readonly zerlin = inject(ZerlinService);

  async canActivate(): Promise<boolean> {
    if (!this.whatPlatform.isPWA()) return false;
    this.loader.showLoader(); // the page that opens takes it down
    try {
      const wallet = await this.zerlin.waitForWallet();
      wallet.utils.readLink(this.location.href);
    } catch (error) {
      // The link's host belongs to another network. Any other failure is for the page to tell.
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
