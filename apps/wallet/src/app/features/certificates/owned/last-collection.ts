import { Injectable, inject } from '@angular/core';
import type { IdentityDocument } from '@zerlin/zerlinjs';
import * as v from 'valibot';
import type { ChainType } from '../../../../config/chain-types';
import { storageKeys } from '../../../../config/storage-keys';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { StorageService } from '../../../core/platform/storage.service';
import { keyOfIssuer } from '../brands/issuer-approvals';
import { TokenSummary, certificateSummaryFromTokenSummary } from '../indexing/indexing-records';
import type { CertificatesGroupedByIssuer } from '../reading/held-certificate';
import {
  ConfirmedTransfersService,
  afterTransfers,
  untouchedBy,
  type ConfirmedTransfer,
} from './confirmed-transfers.service';

/** In characters. Strangers can fill a wallet with certificates, which must leave room for its markers. */
const longest = 300_000;
/** In characters. A stranger's brand with a longer name and pictures is listed without them until it has been read. */
const longestBrand = 10_000;

const KeptCollection = v.object({
  holder: v.string(),
  brands: v.array(v.object({ tokens: v.array(TokenSummary), data: v.custom<IdentityDocument>(() => true) })),
});
type KeptCollection = v.InferOutput<typeof KeptCollection>;

/** The owned certificates as the indexing API last listed them. The next start shows them while it reads again. */
@Injectable({ providedIn: 'root' })
export class LastCollection {
  private readonly confirmed = inject(ConfirmedTransfersService);
  private readonly storage = inject(StorageService).nativeStorage;
  private readonly zerlin = inject(ZerlinService);

  /** Undefined if nothing is known of this wallet. What this phone has claimed or passed on since counts. */
  async read(chainType: ChainType, wallet: string): Promise<CertificatesGroupedByIssuer | undefined> {
    const brands = await this.brandsOf(chainType, wallet);
    if (!brands) return undefined;
    const listed = brands.flatMap(({ tokens }) => tokens);
    const brandOf = ({ network, issuer }: TokenSummary): string => keyOfIssuer(network, issuer);
    const identities = new Map(brands.flatMap(({ tokens, data }) => tokens.map((token) => [brandOf(token), data])));
    const groups: CertificatesGroupedByIssuer = {};
    for (const token of afterTransfers(listed, await this.confirmed.listOf(chainType, wallet))) {
      const certificate = certificateSummaryFromTokenSummary(token, identities.get(brandOf(token)));
      (groups[token.issuer] ??= []).push(certificate);
    }
    return Object.keys(groups).length ? groups : undefined;
  }

  /**
   * For an indexing API that lists nothing, as it does while it is being rebuilt. Rejects unless the chain says that the
   * wallet has lost all that was kept. What this phone has claimed or passed on since proves nothing of the API.
   */
  async assertGone(chainType: ChainType, wallet: string, transfers: ConfirmedTransfer[]): Promise<void> {
    const brands = (await this.brandsOf(chainType, wallet)) ?? [];
    const listed = brands.flatMap(({ tokens }) => tokens);
    const tokens = untouchedBy(transfers, listed);
    if (!tokens.length) return;
    const { ownsAny } = await import('./owns-any'); // the first screen does without it
    if (await ownsAny(this.zerlin, wallet, tokens))
      throw new Error('The indexing API lists nothing of what the wallet owns');
  }

  async keep(chainType: ChainType, wallet: string, owned: CertificatesGroupedByIssuer): Promise<void> {
    const brands = Object.entries(owned).flatMap(([issuer, certificates]) =>
      [...new Set(certificates.map(({ network }) => network))].map((network) => {
        const ofBrand = certificates.filter((certificate) => certificate.network === network);
        const { name, pictures } = ofBrand[0]!.issuer?.identity.data ?? {}; // a list shows no more of a brand
        const tokens = ofBrand.map(({ certificateId }) => ({ tokenId: certificateId, issuer, network }));
        const data = { name, pictures };
        return { tokens, data: JSON.stringify(data).length > longestBrand ? {} : data };
      }),
    );
    const kept: KeptCollection = { holder: holderOf(chainType, wallet), brands };
    if (JSON.stringify(kept).length > longest) await this.storage.removeItem(storageKeyOf(chainType));
    else await this.storage.setItem(storageKeyOf(chainType), kept);
  }

  private async brandsOf(chainType: ChainType, wallet: string): Promise<KeptCollection['brands'] | undefined> {
    const kept = await this.storage.getItem<unknown>(storageKeyOf(chainType)).catch(() => undefined);
    return v.is(KeptCollection, kept) && kept.holder === holderOf(chainType, wallet) ? kept.brands : undefined;
  }
}

const storageKeyOf = (chainType: ChainType): string =>
  chainType === 'testnet' ? storageKeys.lastTestCollection : storageKeys.lastCollection;

const holderOf = (chainType: ChainType, wallet: string): string => `${chainType}/${wallet}`;
