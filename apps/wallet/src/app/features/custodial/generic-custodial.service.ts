import { Injectable, inject } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import { brandAuthenticityOf } from '@zerlinprivate/wallet-shared-components/display';
import { catchError, defer, firstValueFrom, map, of, type Observable } from 'rxjs';
import { isTestNetwork } from '../../../config/chain-types';
import { UserService } from '../../core/account/user.service';
import { ZerlinService } from '../../core/account/zerlin.service';
import { isWebAddress, parseUrl } from '../../core/helpers/parse-url';
import { UnreachableError } from '../../core/platform/failures';
import { encryptForLandingPage } from './landing-page-cipher';

/** A custodial wallet that a brand runs, as its identity declares it. */
export interface CustodialWalletProvider {
  type: 'custodialWallet';
  /** The provider's public RSA key: base64 of its SubjectPublicKeyInfo. */
  address?: string;
  /** The provider's landing page. */
  url?: string;
}

/** Hands the wallet over to brands that run custodial wallets of their own. */
@Injectable({ providedIn: 'root' })
export class GenericCustodialService {
  private readonly user = inject(UserService);
  private readonly zerlin = inject(ZerlinService);

  hasBrandCustodialWalletProvider(identityAddress: string, network: Network): Observable<boolean> {
    return defer(() => this.getCustodialWalletProvider(identityAddress, network)).pipe(
      map(Boolean),
      catchError(() => of(false)),
    );
  }

  /** The URL of the provider's landing page, with the recovery phrase encrypted for the provider's key. */
  async generateLinkToCustodialWalletLandingPage(identityAddress: string, network: Network): Promise<string> {
    // Not the cached identity: the provider's key can have been replaced.
    const provider = await this.getCustodialWalletProvider(identityAddress, network, true);
    if (!provider?.address || !provider.url) throw new Error('The brand has no custodial wallet to hand over to');
    const page = parseUrl(provider.url);
    if (!isWebAddress(page)) throw new Error('The provider has no landing page');
    page.searchParams.append('mnemonic', await this.getEncryptedMnemonic(provider.address));
    return page.href;
  }

  private async getCustodialWalletProvider(
    identityAddress: string,
    network: Network,
    forceRefresh = false,
  ): Promise<CustodialWalletProvider | undefined> {
    // Approvals on a test network are for trials, but the phrase opens the main networks too.
    if (isTestNetwork(network)) return undefined;
    const wallet = await this.zerlin.waitForWallet(network);
    // Not one that the brand has only submitted, which the developer tools can switch on.
    // To offer the way, the last answer about the brand's approval will do: on a slow line, a menu doesn't wait for another.
    // The phrase goes out only after a new one.
    const query = { forceRefresh, waitingIdentity: false, lastApproval: !forceRefresh };
    const identity = await wallet.methods.getIdentity(identityAddress, query);
    const verdict = brandAuthenticityOf(identity);
    if (verdict === 'unknown') throw new UnreachableError('The brand could not be checked');
    // A tampered identity could name an attacker's key, and anybody can publish one under a brand's name.
    if (verdict === 'notGenuine') return undefined;
    return identity.data?.providers?.find(
      (provider): provider is CustodialWalletProvider => provider.type === 'custodialWallet',
    );
  }

  private async getEncryptedMnemonic(publicKey: string): Promise<string> {
    const mnemonic = await firstValueFrom(this.user.getMnemonic());
    if (!mnemonic) throw new Error('There is no recovery phrase to hand over');
    return encryptForLandingPage(mnemonic, publicKey);
  }
}
