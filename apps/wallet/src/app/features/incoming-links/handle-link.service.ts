import { Location } from '@angular/common';
import { Injectable, Injector, inject } from '@angular/core';
import { GuardsCheckEnd, Router, type Event } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import {
  Interruptions,
  LoaderService,
  ToasterService,
  toastDuration,
} from '@zerlinprivate/wallet-shared-components/frame';
import {
  EMPTY,
  Subject,
  catchError,
  defaultIfEmpty,
  defer,
  finalize,
  first,
  firstValueFrom,
  from,
  map,
  merge,
  of,
  raceWith,
  switchMap,
  take,
  throwError,
  using,
  type Observable,
  type Subscription,
} from 'rxjs';
import { looksLikeRecoveryPhrase } from '../../core/helpers/looks-like-recovery-phrase';
import { maskSecrets } from '../../core/helpers/mask-secrets';
import { withSoundEscapes } from '../../core/helpers/sound-escapes';
import { AppResume } from '../../core/native/app-resume';
import { badgeUrl, collectionUrl, followsCollection } from '../../core/platform/app-urls';
import { certificateRoute } from '../../core/platform/certificate-route';
import { UnreachableError } from '../../core/platform/failures';
import { WhatPlatformService } from '../../core/platform/what-platform.service';
import { EventLoggerService } from '../../core/reporting/event-logger.service';
import { PoapService } from '../badges/poap.service';
import { getWcLinkFromDeeplink } from '../dapps/wallet-connect-link';
import { nativePrefix, type DeepLinkObject, type LinkResult } from './deep-link-object';
import type { CertificateLinkResolver } from './certificate-link-resolver.service';
import { HandleInappLinkService } from './handle-inapp-link.service';
import { messageOfLinkError } from './link-errors';
import { $offline, repeatOnReturn } from './lost-connection';
import { getChainFromWhitelabelHostname } from './whitelabel-hosts';

export type { DeepLinkObject, LinkResult };

/** Tells a scan page that a read has been dealt with: it stops its camera, or accepts the next read. */
export type OnScanProcessed = (outcome: { shutdownCamera: boolean }) => void;

const encryptedField = /(^|,)enc:/;

/** How often one link may lead to another. Links can form a circle. */
const mostHops = 4;

/** The code of the router's error. */
const noRouteMatches = 4002;

/**
 * Takes every text that reaches the wallet from outside: a scanned code, an NFC tag, a deep link. It handles one at a
 * time, behind the loader. A newer one or a press of back ends it, and its caller gets `false`.
 */
@Injectable({ providedIn: 'root' })
export class HandleLinkService {
  private readonly appResume = inject(AppResume);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly inAppLinks = inject(HandleInappLinkService);
  private readonly injector = inject(Injector);
  private readonly interruptions = inject(Interruptions);
  private readonly loader = inject(LoaderService);
  private readonly location = inject(Location);
  private readonly navigation = inject(NavController);
  private readonly poap = inject(PoapService);
  private readonly router = inject(Router);
  private readonly toaster = inject(ToasterService);
  private readonly whatPlatform = inject(WhatPlatformService);

  private readonly ended = new Subject<void>();
  private lastToast?: { message: string; until: number };

  /**
   * Emits once. On a failure it tells the user why, and fails with `Scan.notReadable`, whose `cause` is the message that
   * the user got.
   * `onScanProcessed` is not called for a certificate or a failure: those are the caller's to act on.
   * With `$start` it waits until that emits, and does nothing if that completes without. Until then it only reads.
   */
  handleLink(link: string, onScanProcessed?: OnScanProcessed, $start?: Observable<unknown>): Observable<LinkResult> {
    const handle = (): Observable<LinkResult> => this.decryptAndHandle(link, mostHops, onScanProcessed);
    const handling = $start
      ? using(
          () => this.beginRead(link.trim()),
          () => $start.pipe(switchMap(handle)),
        )
      : handle();
    return this.untilNext(handling).pipe(
      catchError((error: unknown) => {
        // The error itself goes no further: that of a request quotes the link, with its passphrase or token.
        const cause = messageOfLinkError(error);
        this.tell(cause);
        throw new Error('Scan.notReadable', { cause });
      }),
    );
  }

  /** Handles a link and opens the certificate that it leads to. Rejects after a failure, of which the user knows. */
  async openCertificate(link: string, $start?: Observable<unknown>): Promise<void> {
    const result = await firstValueFrom(this.handleLink(link, undefined, $start));
    if (typeof result !== 'object' || !result.certificateId) return;
    await this.loader.during(() => this.redirectWithFirstNavigation(certificateRoute(result)));
  }

  /** For a link that may just as well be a plain web page: a failure shows no message, and emits undefined. */
  tryLink(link: string): Observable<LinkResult | undefined> {
    return this.untilNext(this.decryptAndHandle(link, mostHops)).pipe(catchError(() => of(undefined)));
  }

  /**
   * Waits for what a link needs, behind the loader. Emits false once a newer link or a press of back ends it. Nothing
   * happens while interruptions are held back: a link may log in to its site, or lead to a question.
   */
  untilNext<T>(handling: Observable<T>): Observable<T | false> {
    const checking = defer(() => {
      const hideLoader = this.loader.begin({ onBack: () => this.ended.next() });
      return handling.pipe(
        raceWith($offline),
        defaultIfEmpty(false as const),
        repeatOnReturn(this.appResume),
        finalize(hideLoader),
      );
    });
    return defer(() => {
      this.ended.next();
      const answer = this.interruptions.areHeld
        ? from(this.interruptions.allowed()).pipe(switchMap(() => checking))
        : checking;
      return merge(answer, this.ended.pipe(map(() => false as const))).pipe(take(1));
    });
  }

  /**
   * Opens a page with the collection before it in the history, in place of the loader. Tells the user if it does not
   * open; never rejects.
   */
  async redirectWithFirstNavigation(url: string): Promise<void> {
    // Not before the guards agree: until then, and after a refusal, the page before is shown and needs its address.
    const isOpening = (event: Event): boolean => event instanceof GuardsCheckEnd && event.shouldActivate;
    const opening = this.router.events.pipe(first(isOpening)).subscribe(() => {
      this.location.go(`${collectionUrl}/`, '', { page_id: 1 });
    });
    try {
      await this.navigation.navigateForward(url, { info: followsCollection, animated: false });
    } catch (error) {
      // The router's error quotes a URL that matches no route, and that may hold a passphrase.
      console.warn('The page of a link did not open', maskSecrets(String(error)));
      const isUnknown = (error as { code?: number }).code === noRouteMatches;
      this.tell(isUnknown ? 'Scan.notReadable' : 'Error.GenericMessage');
    } finally {
      opening.unsubscribe();
    }
  }

  /** Reads `com.zerlin.wallet://item/<id>`, the link of a push notification. Without an id it opens nothing. */
  handleNativeLink(link: string): DeepLinkObject | undefined {
    if (!link.startsWith(nativePrefix)) return undefined;
    const [kind, certificateId = ''] = link.slice(nativePrefix.length).split('/');
    return kind === 'item' ? { certificateId, method: 'notification' } : undefined;
  }

  /** Gives the link of a pending certificate the network segment that its route expects. Throws if it is no URL. */
  addNetworkIfPendingUrl(link: string): string {
    if (!link.includes('/tab/pending/') || /\/tab\/pending\/[a-zA-Z]+\//.test(link)) return link;
    const network = getChainFromWhitelabelHostname(new URL(link).hostname) ?? 'mainnet';
    return link.split('/').toSpliced(-1, 0, network).join('/');
  }

  /** Begins the read that the check of a certificate link will take over. */
  private beginRead(link: string): Subscription {
    const reading = this.isForServers(link) && !encryptedField.test(link) ? this.loadResolver() : EMPTY;
    return reading
      .pipe(
        switchMap((resolver) => resolver.beginRead(link)),
        catchError(() => EMPTY), // the check tells what is wrong
      )
      .subscribe();
  }

  private decryptAndHandle(text: string, hopsLeft: number, onScanProcessed?: OnScanProcessed): Observable<LinkResult> {
    const link = text.trim();
    if (hopsLeft < 0) return notReadable;
    if (!encryptedField.test(link)) return this.handle(link, hopsLeft, onScanProcessed);
    return load(() => import('./link-passphrase')).pipe(
      switchMap(({ decryptLink }) => this.handle(decryptLink(link), hopsLeft, onScanProcessed)),
    );
  }

  /** The order of the tests matters: a text can fit several kinds of link. */
  private handle(link: string, hopsLeft: number, onScanProcessed?: OnScanProcessed): Observable<LinkResult> {
    if (this.isForServers(link)) {
      return this.loadResolver().pipe(
        switchMap((resolver) =>
          resolver.resolve(link, {
            redirected: (next) => this.decryptAndHandle(next, hopsLeft - 1),
            dispatched: (next) => this.decryptAndHandle(next, hopsLeft - 1, onScanProcessed),
          }),
        ),
      );
    }
    const nativeLink = this.handleNativeLink(link);
    if (nativeLink) {
      this.eventLogger.logEvent('handleLink_nativeLink');
      return of(nativeLink);
    }
    if (this.poap.isPOAPLink(link)) {
      this.eventLogger.logEvent('handleLink_poapLink');
      return this.open(this.badgeRoute(link), link, onScanProcessed);
    }
    if (this.inAppLinks.isInAppLink(link)) {
      this.eventLogger.logEvent('handleLink_inAppLink');
      if (!this.inAppLinks.leadsToPage(link)) return notReadable;
      const newLink = this.addNetworkIfPendingUrl(link);
      return this.open(withSoundEscapes(this.inAppLinks.extractInAppLink(newLink)), newLink, onScanProcessed);
    }
    const appLink = getWcLinkFromDeeplink(link);
    if (appLink) {
      this.eventLogger.logEvent('handleLink_walletConnect');
      return this.connectApp(appLink, onScanProcessed);
    }
    return notReadable;
  }

  /** False for what the wallet can open by itself, and for a secret. */
  private isForServers(link: string): boolean {
    const isKnown =
      this.handleNativeLink(link) ||
      this.poap.isPOAPLink(link) ||
      this.inAppLinks.isInAppLink(link) ||
      getWcLinkFromDeeplink(link);
    return !isKnown && !looksLikeRecoveryPhrase(link);
  }

  private loadResolver(): Observable<CertificateLinkResolver> {
    return load(() => import('./certificate-link-resolver.service')).pipe(
      map(({ CertificateLinkResolver }) => this.injector.get(CertificateLinkResolver)),
    );
  }

  /** The hash stays one URL segment, whatever it holds. */
  private badgeRoute(link: string): string {
    const [qrHash] = this.poap.getQrHashFromLink(link).split(/\/?(?:[?#]|$)/);
    return this.router.createUrlTree([`${badgeUrl}/qr-hash`, qrHash]).toString();
  }

  private open(route: string, link: string, onScanProcessed?: OnScanProcessed): Observable<string> {
    return defer(() => {
      void this.redirectWithFirstNavigation(route);
      onScanProcessed?.({ shutdownCamera: true });
      return of(link);
    });
  }

  /** Emits once the app has asked for something, or the user knows why it won't. */
  private connectApp(uri: string, onScanProcessed?: OnScanProcessed): Observable<false> {
    return from(this.hasAsked(uri)).pipe(
      catchError((error: unknown) => {
        console.warn('The app was not connected', maskSecrets(String(error)));
        this.tell('Scan.notChecked');
        return of(false);
      }),
      map((hasAsked) => {
        onScanProcessed?.({ shutdownCamera: hasAsked });
        return false;
      }),
    );
  }

  private async hasAsked(uri: string): Promise<boolean> {
    if (this.whatPlatform.isPWA()) {
      this.tell('Scan.notReadableInThisApp');
      return false;
    }
    const { ConnectedApps } = await import('../dapps/connected-apps.service');
    return this.injector.get(ConnectedApps).connect(uri);
  }

  /** A scan page tries again before the toast has gone, and the same toast must not cover itself. */
  private tell(message: string): void {
    if (this.lastToast?.message === message && Date.now() < this.lastToast.until) return;
    this.lastToast = { message, until: Date.now() + toastDuration };
    this.toaster.toastMessage(message);
  }
}

const notReadable = throwError(() => new Error('Scan.notReadable'));

/** Loads code that only a link needs, to keep it out of the first screen. */
function load<Module>(importModule: () => Promise<Module>): Observable<Module> {
  return defer(importModule).pipe(catchError(() => throwError(() => new UnreachableError())));
}
