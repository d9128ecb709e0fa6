import { Injectable, inject } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import type { ZerlinTokenId } from '@zerlin/zerlinjs';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { brandAuthenticityOf, textOf } from '@zerlinprivate/wallet-shared-components/display';
import { untilConfirmed } from '@zerlinprivate/wallet-shared-components/confirmation';
import { defer, type Observable } from 'rxjs';
import { ZerlinService } from '../../core/account/zerlin.service';
import { isWebAddress, parseUrl } from '../../core/helpers/parse-url';
import { brandAddress } from '../../core/platform/brand-address';
import { BrowserService } from '../../core/platform/browser.service';
import { readTimeout } from '../certificates/reading/read-timeout';

export interface LostStatus {
  isMissing: boolean;
  isStolen: boolean;
}

/** The key of the warning for buyers, if either flag is set. */
export function lossNoticeOf({ isMissing, isStolen }: Partial<LostStatus> = {}): string | undefined {
  if (isStolen) return 'CertificateInfos.certificateDeclareAsStolen';
  return isMissing ? 'CertificateInfos.certificateDeclareAsMissing' : undefined;
}

/** A brand's service for missing items, as its identity declares it. */
interface MissingProvider {
  /** The page on which the owner completes the declaration. */
  url?: string;
  /** The service's address on the chain. It gets leave to write to the owner. */
  address?: string;
}

/** The flags that the protocol keeps for a product that is missing or stolen, and the brand's service for such items. */
@Injectable({ providedIn: 'root' })
export class MissingStolenService {
  private readonly browser = inject(BrowserService);
  private readonly zerlin = inject(ZerlinService);

  /**
   * Emits once. Fails if the flags can't be read: a stolen item must not pass for an honest one. A network without the
   * contract has no flags.
   */
  isLostOrStolen(certificateId: ZerlinTokenId, network: Network): Observable<LostStatus> {
    const read = async (): Promise<LostStatus> => {
      const { contracts, methods } = await this.zerlin.waitForWallet(network);
      if (!contracts.lostContract) return { isMissing: false, isStolen: false };
      const flags = [methods.isMissing(certificateId), methods.isStolen(certificateId)] as const;
      const [isMissing, isStolen] = await Promise.all(flags);
      return { isMissing, isStolen };
    };
    return defer(() => withTimeout(readTimeout, read()));
  }

  /** Resolves with `isLost` once the chain has confirmed it. */
  async onToggleMissingStatus(isLost: boolean, certificateId: ZerlinTokenId, network: Network): Promise<boolean> {
    const { methods } = await this.zerlin.waitForWallet(network);
    await (isLost ? methods.setMissingStatus : methods.unsetMissingStatus)(certificateId);
    return isLost;
  }

  /** Opens the brand's page for the new status. Does nothing for a brand without one, and rejects if it can't open. */
  openLostOrStollenIfNeeded(certificateId: ZerlinTokenId, isLost: boolean, network: Network): Promise<void> {
    return isLost
      ? this.openLostOrStollenDeclareMissingModal(certificateId, network)
      : this.openLostOrStollenDeclareUnMissingModal(certificateId, network);
  }

  async openLostOrStollenDeclareMissingModal(certificateId: ZerlinTokenId, network: Network): Promise<void> {
    const { address, url } = (await this.getLostStolenProvider(certificateId, network)) ?? {};
    if (!url) return;
    if (address) {
      const { contracts } = await this.zerlin.waitForWallet(network);
      const whitelisting = contracts.userActionContract?.methods.addAddressToWhitelist(certificateId, address).send();
      // Open the brand's page even if this fails: the owner completes the declaration there.
      if (whitelisting) {
        await untilConfirmed(whitelisting).catch((error: unknown) => console.warn('The brand got no leave', error));
      }
    }
    await this.openWithToken(url, certificateId, network);
  }

  async openLostOrStollenDeclareUnMissingModal(certificateId: ZerlinTokenId, network: Network): Promise<void> {
    const provider = await this.getLostStolenProvider(certificateId, network);
    if (provider?.url) await this.openWithToken(this.generateUnMissingUrl(provider.url), certificateId, network);
  }

  /** Rejects if the brand's identity can't be read. */
  async getLostStolenProvider(certificateId: ZerlinTokenId, network: Network): Promise<MissingProvider | undefined> {
    const { methods } = await this.zerlin.waitForWallet(network);
    const { issuer } = await methods.getCertificate(certificateId, undefined, { issuer: true });
    const authenticity = brandAuthenticityOf(issuer?.identity);
    if (authenticity === 'unknown') throw new Error('The identity of the brand could not be checked');
    // A forger's identity could name a stranger, who would get a token of the wallet.
    if (authenticity === 'notGenuine') return undefined;
    const provider = issuer!.identity.data?.providers?.find(({ type }) => type === 'missing');
    const url = brandAddress(textOf(provider?.url)); // normalised first, as more is added to its end
    return isWebAddress(parseUrl(url ?? '')) ? { ...provider, url } : undefined;
  }

  generateUnMissingUrl(providerUrl: string): string {
    return `${providerUrl}${providerUrl.endsWith('/') ? '' : '/'}unmissing`;
  }

  private async openWithToken(url: string, certificateId: ZerlinTokenId, network: Network): Promise<void> {
    const { methods } = await this.zerlin.waitForWallet(network);
    await this.browser.openBrowser(await methods.createAuthURL({ url, certificateId, type: 'zerlinAccessToken' }));
  }
}
