import { Injectable, inject } from '@angular/core';
import type { ChainType } from '../../../../config/chain-types';
import { ZerlinService } from '../../../core/account/zerlin.service';
import type { MultichainCertificateSummary, TokenSummary } from '../indexing/indexing-records';
import { ZerlinBlockchainProxyService, type ListedCertificates } from '../indexing/zerlin-blockchain-proxy.service';
import { ConfirmedTransfersService } from './confirmed-transfers.service';
import { LastCollection } from './last-collection';

/** What a wallet owns: the indexing API's list, set right by the chain and by what it has confirmed to this phone. */
@Injectable({ providedIn: 'root' })
export class OwnedCertificatesService {
  private readonly confirmed = inject(ConfirmedTransfersService);
  private readonly indexing = inject(ZerlinBlockchainProxyService);
  private readonly last = inject(LastCollection);
  private readonly zerlin = inject(ZerlinService);

  /** The last answer of `getTokens`, which is also asked after each transfer. */
  latest: readonly TokenSummary[] = [];

  /** In the API's order. Only a certificate whose issuer's identity can't be read has no identity `data`. */
  async getCertificates(
    chainType: ChainType,
    owner: string,
    tokens?: readonly TokenSummary[],
  ): Promise<MultichainCertificateSummary[]> {
    return this.indexing.withIdentities(tokens ?? (await this.getTokens(chainType, owner)));
  }

  /** By checksummed issuer address. Pass the `tokens` if they are known. */
  async getCertificatesGroupedByIssuer(
    chainType: ChainType,
    owner: string,
    tokens?: readonly TokenSummary[],
  ): Promise<Record<string, MultichainCertificateSummary[]>> {
    const groups: Record<string, MultichainCertificateSummary[]> = {};
    for (const certificate of await this.getCertificates(chainType, owner, tokens)) {
      (groups[certificate.issuer.identity.address] ??= []).push(certificate);
    }
    return groups;
  }

  /** Without the issuers' identities, in one request. Rejects if the API has lost all that the wallet owns. */
  async getTokens(chainType: ChainType, owner: string): Promise<TokenSummary[]> {
    const { tokens } = await this.indexing.listOwned(chainType, owner);
    // Asked once: a transfer that excuses the API's empty list must not be too old for the wallet's a moment later.
    const transfers = await this.confirmed.latestOf(chainType, owner);
    if (!tokens.length) await this.last.assertGone(chainType, owner, transfers);
    return (this.latest = await this.confirmed.correct(tokens, transfers));
  }

  /** For a read in the background. Returns `known` itself if nothing has changed. */
  async recheck(chainType: ChainType, owner: string, known: readonly TokenSummary[]): Promise<readonly TokenSummary[]> {
    const { ownedByNow } = await import('./owned-by-now'); // the first screen does without it
    return ownedByNow(this.zerlin, owner, known, await this.getTokens(chainType, owner));
  }

  /** Unlike `getTokens`, it believes an empty list: an import asks the chain itself what the API may have lost. */
  async listForImport(chainType: ChainType, owner: string): Promise<ListedCertificates> {
    const { tokens, ...others } = await this.indexing.listOwned(chainType, owner);
    const transfers = await this.confirmed.latestOf(chainType, owner);
    return { ...others, tokens: await this.confirmed.correct(tokens, transfers) };
  }
}
