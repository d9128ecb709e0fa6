import { Injectable, computed, inject, signal } from '@angular/core';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { authenticityMarks } from '@zerlinprivate/wallet-shared-components/display';
import { defer, finalize, tap, type Observable } from 'rxjs';
import type { Reading } from '../../core/platform/reading';
import {
  isPending,
  keyOf,
  type HeldCertificate,
  type IssuerCertificateList,
} from '../certificates/reading/held-certificate';
import { CertificateDetailsService } from './certificate-details.service';
import { MyCertificatesService } from './my-certificates.service';

export interface Product {
  /** Without `content` once loaded, it could not be read. */
  certificate: HeldCertificate;
  isLoading: boolean;
}

/** Whether the certificate's content is not what the brand has recorded. Nobody has checked that of a promise. */
export const isAltered = (certificate: HeldCertificate): boolean =>
  !isPending(certificate) && authenticityMarks(certificate).isCertificateAuthentic === false;

const isUnread = ({ certificate }: Product): boolean => !certificate.content;

/** Whether to read the product again: its content is missing, or the brand's server may be behind the chain. */
const isDoubtful = (product: Product): boolean => isUnread(product) || isAltered(product.certificate);

/** How often an altered content is asked for again in silence, as on its passport. It may stay altered for good. */
const secondLooks = 5;

const readsAtOnce = 10;
/** One round of reads fills a batch. */
const batchSize = readsAtOnce;

/** Milliseconds for which a short list waits for its claim dates, so that its tiles don't swap places once shown. */
const sortTimeout = 2000;

/**
 * The products of one brand, for a list that grows in batches. It reads the contents of the products shown, then the
 * claim dates of all, and sorts once those are known. Each page provides its own instance.
 */
@Injectable()
export class BrandProductsService {
  private readonly certificates = inject(MyCertificatesService);
  private readonly details = inject(CertificateDetailsService);

  private readonly ordered = signal<readonly HeldCertificate[]>([]);
  private readonly count = signal(batchSize);
  private readonly shown = computed(() => this.ordered().slice(0, this.count()));
  private readonly loaded = signal<ReadonlyMap<string, Product>>(new Map());
  /** Kept, so that a content that arrives redraws only its own tile. */
  private readonly notLoaded = new WeakMap<HeldCertificate, Product>();
  private readonly awaitsOrder = signal(false);

  /** Undefined until there is something to show. */
  readonly products = computed(() => {
    if (this.awaitsOrder() || !this.ordered().length) return undefined;
    return this.shown().map((certificate) => this.loaded().get(keyOf(certificate)) ?? this.lastKnown(certificate));
  });
  readonly hasMore = computed(() => this.count() < this.ordered().length);
  /** Whether a content is to be read again. */
  readonly lacksContent = computed(() => [...this.loaded().values()].some(isDoubtful));

  private isFollowing = false;
  private isTouched = false;
  private looksLeft = secondLooks;
  /** In the indexing API's order, which decides between equal dates. */
  private listed: readonly HeldCertificate[] = [];
  private datesToRead: HeldCertificate[] = [];
  private readonly running = { contents: new Set<string>(), dates: new Set<string>() };
  /** The contents asked for. Those that could not be read are asked for again at the next entry. */
  private readonly asked = new Set<string>();

  /** Subscribe at each entry of the page. No further read starts after the subscription has ended. */
  follow(issuer: string): Observable<Reading<IssuerCertificateList>> {
    return defer(() => {
      this.isFollowing = true;
      this.isTouched = false;
      this.looksLeft = secondLooks;
      this.forgetFailures(isDoubtful);
      return this.certificates.getAllMyCertificatesIssuedBy(issuer);
    }).pipe(
      tap(({ value }) => this.place(value?.certificates ?? [])),
      finalize(() => (this.isFollowing = false)),
    );
  }

  /** Asks again for the contents that could not be read, and a few times for those that were altered. */
  readMissing(): void {
    this.forgetFailures(this.looksLeft-- > 0 ? isDoubtful : isUnread);
    this.readNext();
  }

  showMore(): void {
    this.count.update((count) => count + batchSize);
    this.readNext();
  }

  /** The user has touched the list, so it keeps its order until the next entry. */
  keepOrder(): void {
    this.isTouched = true;
  }

  private forgetFailures(isFailure: (product: Product) => boolean): void {
    for (const [key, product] of this.loaded()) {
      if (isFailure(product) && !this.running.contents.has(key)) this.asked.delete(key);
    }
  }

  /** Certificates that are already shown keep their order. A new one is the latest claim, and goes on top. */
  private place(certificates: readonly HeldCertificate[]): void {
    const places = new Map(this.ordered().map((certificate, place) => [keyOf(certificate), place]));
    const placeOf = (it: HeldCertificate): number => places.get(keyOf(it)) ?? (isPending(it) ? places.size : -1);
    const undated = certificates.filter((certificate) => this.details.lacksClaimDate(certificate));
    const unread = undated.filter((certificate) => !this.running.dates.has(keyOf(certificate)));
    const areFew = undated.length <= readsAtOnce;

    this.listed = certificates;
    this.ordered.set(
      places.size ? certificates.toSorted((left, right) => placeOf(left) - placeOf(right)) : certificates,
    );
    this.datesToRead = areFew ? [] : unread;
    if (areFew) {
      const dates = Promise.all(unread.map((certificate) => this.readClaimDate(certificate)));
      if (!places.size && undated.length && certificates.length > 1) void this.hideUntil(dates);
    }
    this.sortOnceDated();
    this.readNext();
  }

  private async hideUntil(dates: Promise<unknown>): Promise<void> {
    this.awaitsOrder.set(true);
    await withTimeout(sortTimeout, dates).catch(() => undefined);
    this.awaitsOrder.set(false);
  }

  private sortOnceDated(): void {
    if (this.datesToRead.length || this.running.dates.size) return;
    if (!this.isTouched || this.awaitsOrder()) this.ordered.set(this.details.sortByClaimDate(this.listed));
  }

  private readNext(): void {
    if (!this.isFollowing) return;
    const { contents, dates } = this.running;
    // The dates of a short list are read beside its contents, so they take none of their slots.
    const isFull = (): boolean => contents.size + (this.datesToRead.length ? dates.size : 0) >= readsAtOnce;
    // After a fast scroll the user is at the end of the list.
    for (const certificate of [...this.shown().slice(-2 * batchSize), ...this.shown()]) {
      if (isFull()) return;
      if (!isPending(certificate) && !this.asked.has(keyOf(certificate))) void this.readContent(certificate);
    }
    // The dates of a long list would slow down the tiles that the user is waiting for.
    while (!contents.size && this.datesToRead.length && !isFull()) void this.readClaimDate(this.datesToRead.shift()!);
  }

  private async readContent(certificate: HeldCertificate): Promise<void> {
    const key = keyOf(certificate);
    this.asked.add(key);
    this.running.contents.add(key);
    const content = await this.details.getCertificateContent(certificate);
    this.running.contents.delete(key);
    this.loaded.update((loaded) =>
      new Map(loaded).set(key, { certificate: { ...certificate, content }, isLoading: false }),
    );
    this.readNext();
  }

  private async readClaimDate(certificate: HeldCertificate): Promise<void> {
    this.running.dates.add(keyOf(certificate));
    await this.details.readClaimDate(certificate);
    this.running.dates.delete(keyOf(certificate));
    this.sortOnceDated();
    this.readNext();
  }

  private lastKnown(certificate: HeldCertificate): Product {
    if (!this.notLoaded.has(certificate)) {
      const content = this.details.knownContent(certificate);
      const isLoading = !content && !isPending(certificate);
      this.notLoaded.set(certificate, { certificate: { ...certificate, content }, isLoading });
    }
    return this.notLoaded.get(certificate)!;
  }
}
