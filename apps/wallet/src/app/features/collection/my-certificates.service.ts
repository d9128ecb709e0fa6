import { Injectable, inject } from '@angular/core';
import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import { HandOver } from '@zerlin/zerlinjs/promise';
import {
  EMPTY,
  catchError,
  combineLatest,
  concat,
  defaultIfEmpty,
  defer,
  distinctUntilChanged,
  filter,
  from,
  map,
  merge,
  startWith,
  switchMap,
  tap,
  timer,
  type Observable,
} from 'rxjs';
import type { ChainType } from '../../../config/chain-types';
import { UserService } from '../../core/account/user.service';
import { ZerlinService, walletTimeout } from '../../core/account/zerlin.service';
import type { Reading } from '../../core/platform/reading';
import type { TokenSummary } from '../certificates/indexing/indexing-records';
import { ListRechecks } from '../certificates/news/list-rechecks';
import { ZerlinEventWatcherService } from '../certificates/news/zerlin-event-watcher.service';
import { ConfirmedTransfersService } from '../certificates/owned/confirmed-transfers.service';
import { LastCollection } from '../certificates/owned/last-collection';
import { OwnedCertificatesService } from '../certificates/owned/owned-certificates.service';
import { PendingNftService } from '../certificates/promised/pending-nft.service';
import {
  isPending,
  unknownIssuer,
  type CertificatesGroupedByIssuer,
  type IssuerCertificateList,
} from '../certificates/reading/held-certificate';

type Grouping = Reading<CertificatesGroupedByIssuer>;

/** What the wallet holds on the current chain type: its owned and its pending certificates. */
@Injectable({ providedIn: 'root' })
export class MyCertificatesService {
  private readonly confirmed = inject(ConfirmedTransfersService);
  private readonly last = inject(LastCollection);
  private readonly owned = inject(OwnedCertificatesService);
  private readonly pending = inject(PendingNftService);
  private readonly rechecks = inject(ListRechecks);
  private readonly user = inject(UserService);
  private readonly watcher = inject(ZerlinEventWatcherService);
  private readonly zerlin = inject(ZerlinService);

  private latest?: { holder: string; grouping: CertificatesGroupedByIssuer };
  private readonly handOver = new HandOver<Promise<CertificatesGroupedByIssuer>>();
  private readonly $change = merge(this.watcher.$ownedChanged, this.confirmed.$recorded, this.pending.$taken);

  constructor() {
    this.$change.subscribe(() => this.handOver.take('')); // what was read ahead is out of date
  }

  /**
   * Reads on subscription, and again for another wallet, another chain type, transfers in or out, and each pending
   * certificate that went to somebody else. A failed read does not end the stream, and a recheck emits only what it has
   * found. With `readAhead`, the next subscriber takes over the read and sends no request, unless something has changed.
   */
  getAllMyCertificatesGroupedByIssuer({ readAhead = false } = {}): Observable<Grouping> {
    const $chainType = this.user.$chainType.get().pipe(distinctUntilChanged());
    return combineLatest([this.zerlin.$expectedAddress, $chainType, this.$change.pipe(startWith(undefined))]).pipe(
      switchMap(([address, chainType]) => (address ? this.follow(chainType, address, readAhead) : waitForNewWallet())),
    );
  }

  /** `issuer` may be in any letter case. An issuer of which the wallet holds nothing gives an empty list. */
  getAllMyCertificatesIssuedBy(issuer: string): Observable<Reading<IssuerCertificateList>> {
    const listOf = (grouping: CertificatesGroupedByIssuer): IssuerCertificateList => {
      const groups = Object.entries(grouping);
      const group = groups.find(([address]) => isSameAddress(address || unknownIssuer, issuer));
      return { certificates: group?.[1] ?? [], totalIssuers: groups.length };
    };
    return this.getAllMyCertificatesGroupedByIssuer().pipe(
      map(({ status, value }) => ({ status, value: value && listOf(value) })),
    );
  }

  /** Also deletes the pending records that are owned by now, or have expired. */
  mergeGroupedCertificatesWithPending(
    chainType: ChainType,
    owned: CertificatesGroupedByIssuer = {},
  ): CertificatesGroupedByIssuer {
    return merged(owned, this.pending.getPendingNftsGroupedByBrand(chainType, Object.values(owned).flat()));
  }

  private follow(chainType: ChainType, address: string, readAhead: boolean): Observable<Grouping> {
    let shown: Grouping;
    const $found = this.rechecks.$due.pipe(switchMap(() => this.recheck(chainType, address, shown)));
    return concat(this.read(chainType, address, this.ask(chainType, address, readAhead)), $found).pipe(
      tap((reading) => {
        shown = reading;
        const { status, value = {} } = reading;
        if (status !== 'reading') this.rechecks.setDoubt(status === 'failed' || !Object.keys(value).length);
      }),
    );
  }

  private recheck(chainType: ChainType, address: string, { status, value = {} }: Grouping): Observable<Grouping> {
    return defer(async () => {
      const known = tokensIn(value);
      const tokens = await this.owned.recheck(chainType, address, known);
      return tokens === known && status === 'current' ? undefined : tokens;
    }).pipe(
      filter(Boolean),
      switchMap((tokens) => {
        const owned = this.owned.getCertificatesGroupedByIssuer(chainType, address, tokens);
        return this.read(chainType, address, owned);
      }),
      filter((reading) => reading.status === 'current'),
      catchError((error: unknown) => {
        console.warn('The collection was not rechecked', error);
        return EMPTY;
      }),
    );
  }

  private ask(chainType: ChainType, address: string, readAhead: boolean): Promise<CertificatesGroupedByIssuer> {
    const holder = holderOf(chainType, address);
    const started = readAhead ? undefined : this.handOver.take(holder);
    const owned = started ?? this.owned.getCertificatesGroupedByIssuer(chainType, address);
    if (readAhead) this.handOver.keep(holder, owned);
    return owned;
  }

  private read(
    chainType: ChainType,
    address: string,
    owned: Promise<CertificatesGroupedByIssuer>,
  ): Observable<Grouping> {
    const holder = holderOf(chainType, address);
    const reply = Promise.all([owned, this.pending.restore(address)]);
    reply.catch(() => undefined); // it can fail while the last collection is being read
    const lastKnown = (): CertificatesGroupedByIssuer | undefined =>
      this.latest?.holder === holder ? this.latest.grouping : undefined;
    const $kept = defer(() => this.last.read(chainType, address)).pipe(
      filter(Boolean),
      map((owned) => merged(owned, this.pending.getPendingNftsGroupedByBrand(chainType))),
    );

    const $current = from(reply).pipe(
      map(([certificates, isRestored]): Grouping => {
        keepIdentities(certificates, lastKnown());
        const grouping = this.mergeGroupedCertificatesWithPending(chainType, certificates);
        if (!isRestored && !Object.keys(grouping).length) throw new Error('The pending certificates can’t be read');
        this.latest = { holder, grouping };
        this.last.keep(chainType, address, certificates).catch((error: unknown) => console.warn('Not kept', error));
        void this.pending.checkOwners(chainType);
        return { status: 'current', value: grouping };
      }),
      catchError((error: unknown) => {
        console.warn('The collection could not be read', error);
        // What was claimed or passed on since the last read counts.
        return $kept.pipe(
          defaultIfEmpty(lastKnown()),
          map((value): Grouping => ({ status: 'failed', value })),
        );
      }),
    );
    const $ofLastRun = defer(() => (lastKnown() ? EMPTY : $kept)).pipe(
      filter(() => !lastKnown()), // another subscriber may have been faster
      map((grouping): Grouping => {
        this.latest = { holder, grouping };
        return { status: 'reading', value: grouping };
      }),
    );
    return concat($ofLastRun, $current).pipe(startWith<Grouping>({ status: 'reading', value: lastKnown() }));
  }
}

const holderOf = (chainType: ChainType, address: string): string => `${chainType}/${address}`;

const waitForNewWallet = (): Observable<Grouping> =>
  timer(walletTimeout).pipe(
    map((): Grouping => ({ status: 'failed' })),
    startWith<Grouping>({ status: 'reading' }),
  );

/** The owned certificates of all brands, without the pending ones. */
const tokensIn = (grouping: CertificatesGroupedByIssuer): TokenSummary[] =>
  Object.entries(grouping).flatMap(([issuer, certificates]) =>
    certificates
      .filter((certificate) => !isPending(certificate))
      .map(({ network, certificateId }) => ({ network, tokenId: certificateId, issuer })),
  );

/**
 * An issuer whose identity can't be read keeps the last one, as when the indexing API limits requests. It holds on its
 * network only: on another, the address can be somebody else's. Nor does a pending certificate count, which can name anybody.
 */
function keepIdentities(owned: CertificatesGroupedByIssuer, last: CertificatesGroupedByIssuer = {}): void {
  for (const [address, certificates] of Object.entries(owned)) {
    const known = last[address]?.filter((certificate) => !isPending(certificate));
    const identities = new Map(known?.map(({ network, issuer }) => [network, issuer?.identity.data]));
    for (const { network, issuer } of certificates) if (issuer) issuer.identity.data ??= identities.get(network);
  }
}

function merged(owned: CertificatesGroupedByIssuer, pending: CertificatesGroupedByIssuer): CertificatesGroupedByIssuer {
  const groups = { ...owned };
  for (const [issuer, records] of Object.entries(pending)) groups[issuer] = [...(groups[issuer] ?? []), ...records];
  return groups;
}
