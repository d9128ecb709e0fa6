import { HttpClient, HttpErrorResponse } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { Interruptions } from '@zerlinprivate/wallet-shared-components/frame';
import {
  BehaviorSubject,
  Subject,
  catchError,
  defer,
  distinctUntilChanged,
  filter,
  first,
  firstValueFrom,
  map,
  of,
  retry,
  switchMap,
  type Observable,
} from 'rxjs';
import * as v from 'valibot';
import { environment } from '../../../environments/environment';
import { ZerlinService } from '../../core/account/zerlin.service';
import { parseUrl } from '../../core/helpers/parse-url';
import { singleFlight } from '../../core/helpers/single-flight';
import { urlOf } from '../../core/helpers/url-of';
import { badgeListUrl, badgeUrl } from '../../core/platform/app-urls';
import { parseReply, validEntriesOf } from '../../core/platform/requests';
import { Dialogs } from '../../core/ui/dialogs';
import { IndexedIdentity } from '../certificates/indexing/indexing-records';
import { BadgeScan } from './badge-scan';
import { cachedIdentity, invalidateCacheIfNeeded } from './poap-cache';
import { ClaimReply, Id, PoapNft, PossibleBadge, QueueStatus, type PoapIdentity } from './poap-records';

const defaultRetries = { count: 3, delay: 2000 };

/** The attendance badges: claim links, claims, and the wallet's own badges with the identity of their collection. */
@Injectable({ providedIn: 'root' })
export class PoapService {
  private readonly dialogs = inject(Dialogs);
  private readonly http = inject(HttpClient);
  private readonly interruptions = inject(Interruptions);
  private readonly router = inject(Router);
  private readonly zerlin = inject(ZerlinService);

  private readonly scan = new BadgeScan();
  private readonly identity = new BehaviorSubject<PoapIdentity | undefined>(undefined);
  private readonly identityGivenUp = new Subject<void>();

  /** The issuer address of the badge collection. */
  readonly poapAddress = '0x773211AaCfde8782Ba241fddb471925B4A41d209';
  /** Stands in until the identity of the badges is known. */
  readonly placeholderIdentity: PoapIdentity = { address: this.poapAddress, data: { name: 'POAP' } };
  /** An empty list means "no badges" only while `$scanState` is `read`. */
  readonly $poapList = this.scan.$list;
  readonly $poapIdentity = this.identity.pipe(filter((identity) => identity !== undefined));
  /** Emits when the identity could not be read and there is no other try. */
  readonly $identityGivenUp = this.identityGivenUp.asObservable();
  readonly $scanState = this.scan.$state;
  readonly $isFetchingPoapNfts = this.$scanState.pipe(
    map((state) => state !== 'read'),
    distinctUntilChanged(),
  );

  isPOAPLink(link: string): boolean {
    const url = parseUrl(link);
    return url?.host.toLowerCase() === environment.poap.linkHost && url.pathname.startsWith('/claim/');
  }

  getQrHashFromLink(link: string): string {
    if (!this.isPOAPLink(link)) throw new Error('it is not a poap url');
    return link.split('/claim/').at(-1)!;
  }

  /** Like the two reads below, it emits undefined if there is no such badge. */
  getPOAPNFTfromPOAPLink(link: string): Observable<PoapNft | undefined> {
    return this.getNFTFromPoapQrHash(this.getQrHashFromLink(link));
  }

  getNFTFromPoapQrHash(hash: string): Observable<PoapNft | undefined> {
    return this.getBadge(['actions', 'claim-qr'], { qr_hash: hash });
  }

  getPOAPByTokenId(tokenId: number | string): Observable<PoapNft | undefined> {
    return this.getBadge(['token', tokenId]);
  }

  /** Publishes the cached list at once and scans the wallet, now and after each switch of wallet. */
  getMyPoapNfts(): Observable<PoapNft[]> {
    this.scan.start(this.zerlin.$expectedAddress, (address) => this.getBadgesOf(address));
    return this.$poapList;
  }

  getBadgesOf(address: string): Observable<PoapNft[]> {
    return this.get(validEntriesOf(PoapNft), ['actions', 'scan', address]);
  }

  /**
   * Publishes the cached identity at once and reads it again. If that keeps failing while no identity is known, a user
   * who looks at badges is asked.
   */
  getPoapIdentity(): Observable<PoapIdentity> {
    this.zerlin.$expectedAddress.pipe(first(Boolean)).subscribe((address) => {
      invalidateCacheIfNeeded(address);
      const cached = cachedIdentity.read();
      if (cached) this.identity.next(cached);
      void this.fetchPoapIdentity();
    });
    return this.$poapIdentity;
  }

  /** Undefined if the wallet holds no badge of that event, and also if the service can't tell. */
  async findTokenIdOfEventIdOfAddress({ eventId }: { eventId: number | string }): Promise<string | undefined> {
    try {
      const path = ['actions', 'scan', await this.zerlin.waitForAddress(), eventId];
      return String((await firstValueFrom(this.get(v.looseObject({ tokenId: Id }), path))).tokenId);
    } catch {
      return undefined;
    }
  }

  claimPOAP({ qr_hash, secret }: { qr_hash: string; secret: string }): Observable<ClaimReply> {
    const url = urlOf(environment.poap.url, 'actions', 'claim-qr');
    return defer(() => this.zerlin.waitForAddress()).pipe(
      switchMap((address) => this.http.post(url, { qr_hash, secret, address })),
      map((reply) => parseReply(ClaimReply, reply)),
    );
  }

  getQueueStatus(queueId: number | string): Observable<QueueStatus> {
    return this.get(QueueStatus, ['queue-message', queueId]);
  }

  /** In an outage several reads fail, and share one modal. It opens only on the pages of badges. */
  readonly openMaxRetryAlert = singleFlight(async (): Promise<{ retry: boolean }> => {
    await this.interruptions.allowed();
    const pagesOfBadges = [badgeUrl, badgeListUrl, this.poapAddress];
    if (!pagesOfBadges.some((part) => this.router.url.includes(part))) return { retry: false };
    const { PoapErrorModalComponent } = await import('./poap-error-modal.component');
    const answer = await this.dialogs.modal(PoapErrorModalComponent, {
      inputs: { title: 'poapErrorModal.title', message: 'poapErrorModal.message' },
      cssClass: 'modal-wallet-connect-style',
      backdropDismiss: false,
    });
    return { retry: answer === true };
  });

  /** One read at a time, so that an outage opens one modal. */
  private readonly fetchPoapIdentity = singleFlight(async () => {
    const read = this.http.get(urlOf(environment.zerlinApi.url, 'identity', 'polygon', this.poapAddress)).pipe(
      map((reply) => ({ data: parseReply(IndexedIdentity, reply), address: this.poapAddress })),
      retry(defaultRetries),
    );
    do {
      const identity = await firstValueFrom(read).catch(() => undefined);
      if (identity) {
        cachedIdentity.write(identity);
        this.identity.next(identity);
        return;
      }
      if (this.identity.value) return;
    } while ((await this.openMaxRetryAlert()).retry);
    this.identityGivenUp.next();
  });

  private getBadge(path: (number | string)[], params?: Record<string, string>): Observable<PoapNft | undefined> {
    return this.get(PossibleBadge, path, params).pipe(
      catchError((error: unknown) => {
        if (error instanceof HttpErrorResponse && error.status === 404) return of(undefined);
        throw error;
      }),
      retry(defaultRetries),
    );
  }

  private get<Schema extends v.GenericSchema>(
    schema: Schema,
    path: (number | string)[],
    params?: Record<string, string>,
  ): Observable<v.InferOutput<Schema>> {
    return defer(() => this.http.get(urlOf(environment.poap.url, ...path), { params })).pipe(
      map((reply) => parseReply(schema, reply)),
    );
  }
}
