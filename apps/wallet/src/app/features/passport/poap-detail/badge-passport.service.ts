import { Injectable, computed, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import {
  DisplayMapperService,
  productNameOf,
  type CertificateDisplay,
} from '@zerlinprivate/wallet-shared-components/display';
import {
  EMPTY,
  Subject,
  catchError,
  distinctUntilChanged,
  from,
  map,
  of,
  repeat,
  startWith,
  switchMap,
  timer,
  type Observable,
} from 'rxjs';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { badgeUrl, pathOf } from '../../../core/platform/app-urls';
import { keepLastValue, type Reading } from '../../../core/platform/reading';
import { whileShown } from '../../../core/platform/while-shown';
import { BadgeClaimService, type BadgeClaim } from '../../badges/badge-claim.service';
import { isHeldBy, type PoapNft } from '../../badges/poap-records';
import { PoapService } from '../../badges/poap.service';

/** Milliseconds for which a claim link waits to learn whether the wallet has a badge of its event already. */
const heldTimeout = 5000;
/** Milliseconds after which the page looks again whether a badge that is not confirmed has arrived. */
const unconfirmedPause = 10_000;

/** The badge of one passport page: the one with the route's token id, or the one that a claim link offers. */
@Injectable()
export class BadgePassportService {
  private readonly claims = inject(BadgeClaimService);
  private readonly mapper = inject(DisplayMapperService);
  private readonly navigation = inject(NavController);
  private readonly poap = inject(PoapService);
  private readonly route = inject(ActivatedRoute).snapshot.params as { tokenId?: string; qrHash?: string };
  private readonly translate = inject(TranslateService);

  private readonly path = pathOf(inject(Router).url);
  private readonly reloads = new Subject<void>();
  private readonly reading = toSignal(whileShown(this.path, () => this.read(), this.reloads).pipe(keepLastValue()), {
    initialValue: { status: 'reading' } as Reading<PoapNft>,
  });
  /** What became of the claim that was made on this page. */
  private readonly outcome = signal<BadgeClaim | undefined>(undefined);

  /** The wallet's address. */
  readonly address = toSignal(inject(ZerlinService).$expectedAddress);
  readonly identity = toSignal(this.poap.getPoapIdentity(), { initialValue: this.poap.placeholderIdentity });
  /** `current` without a badge means that it does not exist. */
  readonly status = computed(() => this.reading().status);
  readonly badge = computed(() => this.reading().value);
  /** The badge's id. For a claim link, it is the id of the link's record. */
  readonly tokenId = computed(() => this.route.tokenId ?? String(this.badge()?.id ?? ''));
  private readonly isHeld = computed(() => this.badge() && isHeldBy(this.badge()!, this.address()));

  /** What became of the page's claim link. Undefined while it can be used. */
  readonly linkUse = computed((): Exclude<BadgeClaim, 'failed' | 'unanswered'> | undefined => {
    const outcome = this.outcome();
    if (outcome === 'claimed' || outcome === 'taken') return outcome;
    if (!this.route.qrHash || !this.badge()?.claimed) return undefined;
    if (!(this.isHeld() ?? outcome)) return 'taken';
    return outcome === 'failed' ? undefined : 'unconfirmed'; // after a failure the record may still name this wallet
  });
  readonly isClaimable = computed(() => !!this.route.qrHash && !!this.badge() && !this.linkUse());
  /** The record of a claim link names its holder before there is a badge. */
  readonly isOwner = computed(() => (this.route.qrHash ? this.linkUse() === 'claimed' : this.isHeld() === true));

  readonly display = computed((): CertificateDisplay | undefined => {
    const badge = this.badge();
    if (!badge) return undefined;
    const display = this.mapper.poapCertificateDisplayMapper({ poapNFT: badge, identity: this.identity() });
    return {
      ...display,
      name: productNameOf(display.name, this.tokenId()),
      links: display.links.map((link) => ({ ...link, title: this.translate.instant('Badges.link') as string })),
      isOwner: this.isOwner(),
      isBadge: true,
      isCertificateValid: false, // nobody has checked what the badge service says
    };
  });

  reload(): void {
    this.reloads.next();
  }

  /** Rejects if nothing was sent. */
  async claim(): Promise<BadgeClaim> {
    try {
      const outcome = await this.claims.claim({ qr_hash: this.route.qrHash!, secret: this.badge()?.secret ?? '' });
      this.outcome.set(outcome);
      return outcome;
    } finally {
      this.reload();
    }
  }

  private read(): Observable<Reading<PoapNft>> {
    const { tokenId = '', qrHash } = this.route;
    return (qrHash ? this.readClaimLink(qrHash) : this.readToken(tokenId)).pipe(
      map((value): Reading<PoapNft> => ({ status: 'current', value })),
      catchError(() => this.offerRetry()),
      startWith<Reading<PoapNft>>({ status: 'reading' }),
      repeat({ delay: () => (this.linkUse() === 'unconfirmed' ? timer(unconfirmedPause) : EMPTY) }),
    );
  }

  /** Asks the user whether to try again, unless the page still shows the badge of an earlier read. */
  private offerRetry(): Observable<Reading<PoapNft>> {
    const $answer = this.badge() ? EMPTY : from(this.poap.openMaxRetryAlert());
    return $answer.pipe(
      switchMap(({ retry }) => (retry ? this.read() : EMPTY)),
      startWith<Reading<PoapNft>>({ status: 'failed' }),
    );
  }

  private readToken(tokenId: string): Observable<PoapNft | undefined> {
    return this.poap.getMyPoapNfts().pipe(
      map((badges) => badges.find((badge) => String(badge.tokenId) === tokenId)),
      distinctUntilChanged(),
      switchMap((badge) => (badge ? of(badge) : this.poap.getPOAPByTokenId(tokenId))),
    );
  }

  /** If the wallet has a badge of the same event, the page of that badge takes the place of this one. */
  private readClaimLink(hash: string): Observable<PoapNft | undefined> {
    return this.poap.getNFTFromPoapQrHash(hash).pipe(
      switchMap(async (badge) => ({ badge, heldId: await this.findHeld(badge?.event.id) })),
      switchMap(async ({ badge, heldId }) => {
        if (heldId) await this.navigation.navigateForward([badgeUrl, heldId], { animated: false, replaceUrl: true });
        return badge;
      }),
    );
  }

  private findHeld(eventId?: number | string): Promise<string | undefined> {
    if (eventId === undefined) return Promise.resolve(undefined);
    return withTimeout(heldTimeout, this.poap.findTokenIdOfEventIdOfAddress({ eventId })).catch(() => undefined);
  }
}
