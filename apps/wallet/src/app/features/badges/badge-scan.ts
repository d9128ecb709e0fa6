import {
  BehaviorSubject,
  ReplaySubject,
  distinctUntilChanged,
  filter,
  retry,
  switchMap,
  tap,
  timer,
  type Observable,
  type Subscription,
} from 'rxjs';
import { cachedList, invalidateCacheIfNeeded, keepBadges } from './poap-cache';
import type { PoapNft } from './poap-records';

/** A scan that has `failed` keeps retrying. */
export type PoapScanState = 'reading' | 'read' | 'failed';

const retryDelay = (attempt: number): number => (attempt <= 3 ? 2000 : 10_000);

/** Milliseconds after which those who wait for the first list get an empty one. */
const firstListTimeout = 2000;

/** Keeps the list of the wallet's badges: the cached one at once, then the service's, retried without limit. */
export class BadgeScan {
  private readonly list = new BehaviorSubject<PoapNft[] | undefined>(undefined);
  private readonly state = new ReplaySubject<PoapScanState>(1);
  private scanning?: Subscription;
  private scannedWallet?: string;

  readonly $list = this.list.pipe(filter((badges) => badges !== undefined));
  readonly $state = this.state.pipe(distinctUntilChanged());

  /** Scans each address that `$address` gives. Replaces the scan that is under way, whose reply is dropped. */
  start($address: Observable<string | undefined>, badgesOf: (address: string) => Observable<PoapNft[]>): void {
    this.scanning?.unsubscribe();
    this.state.next('reading');
    this.scanning = $address
      .pipe(
        tap((address) => address ?? this.publishEmptyIfNone()), // a first start, whose wallet is still being made
        filter(Boolean),
        switchMap((address) => this.scan(address, badgesOf(address))),
      )
      .subscribe();
    this.scanning.add(timer(firstListTimeout).subscribe(() => this.publishEmptyIfNone()));
  }

  private scan(address: string, read: Observable<PoapNft[]>): Observable<unknown> {
    const showsFormerWallet = this.scannedWallet !== undefined && this.scannedWallet !== address;
    this.scannedWallet = address;
    this.state.next('reading');
    invalidateCacheIfNeeded(address);
    const known = cachedList.read() ?? (showsFormerWallet ? [] : undefined);
    if (known) this.list.next(known);

    const delay = (_: unknown, attempt: number): Observable<0> => {
      this.state.next('failed');
      this.publishEmptyIfNone();
      return timer(retryDelay(attempt));
    };
    return read.pipe(
      retry({ delay }),
      tap((badges) => {
        keepBadges(badges);
        this.list.next(badges);
        this.state.next('read');
      }),
    );
  }

  private publishEmptyIfNone(): void {
    if (!this.list.value) this.list.next([]);
  }
}
