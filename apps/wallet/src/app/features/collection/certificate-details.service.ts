import { Injectable, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { CertificateSummary, ConsolidatedCertificateRequest } from '@zerlin/zerlinjs';
import { memoizeFetch, withTimeout } from '@zerlin/zerlinjs/promise';
import { firstValueFrom, timer } from 'rxjs';
import { getChainTypeFromNetwork, type ChainType } from '../../../config/chain-types';
import { ZerlinService } from '../../core/account/zerlin.service';
import { certificateKeyOf } from '../certificates/indexing/indexing-records';
import { ZerlinBlockchainProxyService } from '../certificates/indexing/zerlin-blockchain-proxy.service';
import { ZerlinEventWatcherService } from '../certificates/news/zerlin-event-watcher.service';
import { ZerlinBlockchainSyncService } from '../certificates/owned/zerlin-blockchain-sync.service';
import { isPending, keyOf, type HeldCertificate } from '../certificates/reading/held-certificate';
import { findMostRecentTransferEventTo } from './find-most-recent-transfer-event-to';

type Content = CertificateSummary['content'];

const detailTimeout = 20_000;

/**
 * What a list needs beyond the indexing API's record: a certificate's content and its claim date. Both are kept for
 * the run, since the SDK caches no transfers, and its cache is too small for the contents of a large collection.
 */
@Injectable({ providedIn: 'root' })
export class CertificateDetailsService {
  private readonly indexing = inject(ZerlinBlockchainProxyService);
  private readonly sync = inject(ZerlinBlockchainSyncService);
  private readonly zerlin = inject(ZerlinService);

  private contents = new Map<string, Content>();
  private claimDates = new Map<string, number>();
  private listClaimDates = this.claimDateLister();

  constructor() {
    // New maps, so that a late reply for the former wallet is written into the old ones.
    this.zerlin.$expectedAddress.pipe(takeUntilDestroyed()).subscribe(() => {
      this.contents = new Map();
      this.claimDates = new Map();
      this.listClaimDates = this.claimDateLister();
    });
    // A certificate that comes back to the wallet has a new claim date.
    inject(ZerlinEventWatcherService)
      .$transferToReceived.pipe(takeUntilDestroyed())
      .subscribe((transfer) => this.claimDates.delete(certificateKeyOf(transfer)));
  }

  /** The record's own content, or the one last read. */
  knownContent(certificate: HeldCertificate): Content {
    return certificate.content ?? this.contents.get(keyOf(certificate));
  }

  /** Never fails: for content that can't be read it gives `knownContent`. */
  async getCertificateContent(certificate: HeldCertificate): Promise<Content> {
    if (certificate.content) return certificate.content;
    const { contents } = this;
    const read = await this.sync.holdBackDuring(this.read(certificate, { content: true }));
    if (read?.content?.data) contents.set(keyOf(certificate), read.content);
    return contents.get(keyOf(certificate));
  }

  lacksClaimDate(certificate: HeldCertificate): boolean {
    return !isPending(certificate) && !this.claimDates.has(keyOf(certificate));
  }

  /** Never fails: a date that can't be read stays unknown. */
  async readClaimDate(certificate: HeldCertificate): Promise<void> {
    const { claimDates } = this;
    await this.listClaimDates(getChainTypeFromNetwork(certificate.network)!).catch(() => undefined);
    if (claimDates.has(keyOf(certificate))) return;
    const events = (await this.read(certificate, { events: true }))?.events;
    const claim = events && findMostRecentTransferEventTo(events, await this.zerlin.waitForAddress());
    if (events) claimDates.set(keyOf(certificate), claim?.timestamp ?? 0);
  }

  /** A copy, the newest claim first. Certificates without a date, such as pending ones, come last in their order. */
  sortByClaimDate(certificates: readonly HeldCertificate[]): HeldCertificate[] {
    return certificates
      .map((certificate) => ({ certificate, date: this.claimDates.get(keyOf(certificate)) ?? 0 }))
      .sort((left, right) => right.date - left.date)
      .map(({ certificate }) => certificate);
  }

  /** Reads the claim dates of all certificates in one request. */
  private claimDateLister(): (chainType: ChainType) => Promise<void> {
    const { claimDates } = this;
    return memoizeFetch(async (chainType) => {
      const filter = { 'returnValues._to': await this.zerlin.waitForAddress(detailTimeout) };
      for (const event of await this.indexing.getEvents(chainType, 'smartAssetContract', 'Transfer', filter)) {
        const key = certificateKeyOf(event);
        if (event.timestamp) claimDates.set(key, Math.max(event.timestamp, claimDates.get(key) ?? 0));
      }
    });
  }

  private async read(
    { certificateId, network }: HeldCertificate,
    query: ConsolidatedCertificateRequest,
  ): Promise<CertificateSummary | undefined> {
    try {
      const { methods } = await this.zerlin.waitForWallet(network, detailTimeout);
      await firstValueFrom(timer(0)); // each read signs a request: ten in one task would make scrolling stutter
      return await withTimeout(detailTimeout, methods.getCertificate(certificateId, undefined, query));
    } catch (error) {
      console.warn(`Certificate ${certificateId} on ${network} could not be read`, error);
      return undefined;
    }
  }
}
