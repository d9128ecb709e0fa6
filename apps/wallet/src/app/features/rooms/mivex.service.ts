import { Injectable, inject } from '@angular/core';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { environment } from '../../../environments/environment';
import { ZerlinService } from '../../core/account/zerlin.service';
import { parseUrl } from '../../core/helpers/parse-url';
import { BrowserService } from '../../core/platform/browser.service';
import { WhatPlatformService } from '../../core/platform/what-platform.service';
import { IsAuthGuard, toProveOwnership } from '../unlock/is-auth.guard';
import { ProxyKeyService } from './proxy-key.service';

/** Milliseconds, for the wallet, the keystore and the download of the rooms SDK together. */
const timeLimit = 30_000;

/** Opens pages of the token-gated rooms, which may then act for the user's wallet for a week. */
@Injectable({ providedIn: 'root' })
export class MIVEXService {
  private readonly browser = inject(BrowserService);
  private readonly guard = inject(IsAuthGuard);
  private readonly loader = inject(LoaderService);
  private readonly proxyKey = inject(ProxyKeyService);
  private readonly whatPlatform = inject(WhatPlatformService);
  private readonly zerlin = inject(ZerlinService);

  /** Brands write these addresses: a page of anybody but the rooms opens without the authorization. */
  async navigateToMIVEXLink(url: string): Promise<void> {
    const page = parseUrl(url);
    const isOfRooms = page && environment.rooms.origins.includes(page.origin) && !page.username && !page.password;
    const isAuthorizing = isOfRooms && !this.whatPlatform.isPWA(); // the web edition has no key
    if (isAuthorizing && !(await this.guard.unlock(toProveOwnership))) return;
    await this.browser.openBrowser(
      isAuthorizing ? await this.loader.during(() => withTimeout(timeLimit, this.authorize(page))) : url,
    );
  }

  private async authorize(page: URL): Promise<string> {
    const { privateKey } = await this.zerlin.waitForWallet();
    if (!privateKey) throw new Error('This wallet can’t authorize anybody');

    const { createOrRetrieveWallet } = await import('@zerlin/mivex-sdk');
    const { wallets } = await createOrRetrieveWallet(this.proxyKey);
    await wallets.addWalletFromPrivateKey(privateKey);
    // The rooms would read the link's own first, and its author could let the user act for another wallet there.
    for (const name of ['mivex_authorizations', 'mivex_proxyWalletPK']) page.searchParams.delete(name);
    return wallets.createAuthLink(page.href);
  }
}
