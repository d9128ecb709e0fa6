import { NgComponentOutlet } from '@angular/common';
import { Component, ElementRef, afterRenderEffect, computed, inject, signal, type OnDestroy } from '@angular/core';
import { takeUntilDestroyed, toObservable, toSignal } from '@angular/core/rxjs-interop';
import { NavigationEnd, NavigationSkipped, Router } from '@angular/router';
import type { ViewDidEnter, ViewWillEnter, ViewWillLeave } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { AuthorDoubt, LoaderService, StyleService } from '@zerlinprivate/wallet-shared-components/frame';
import { Subject, filter, firstValueFrom, of, race, switchMap, timer } from 'rxjs';
import { CertificateCache } from '../../../core/account/certificate-cache';
import { followsWait, isReplacing, pathOf } from '../../../core/platform/app-urls';
import { FeatureFlipService } from '../../../core/platform/feature-flip.service';
import { NavigationService } from '../../../core/platform/navigation.service';
import { WhatPlatformService } from '../../../core/platform/what-platform.service';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { focusUnlessTaken } from '../../../core/ui/focus-unless-taken';
import { pageDialogs } from '../../../core/ui/page-dialogs';
import { ClaimTourService } from '../claim/claim-tour.service';
import { ClaimService } from '../claim/claim.service';
import { TransferredCertificateService } from '../claim/transferred-certificate.service';
import { PassportHistoryService } from '../history/passport-history.service';
import { AppDownloadService } from '../landing/app-download.service';
import { OwnerActionsService } from '../owner-actions.service';
import { PassportDetailsService } from '../passport-details.service';
import { PassportLinksService } from '../passport-links.service';
import { PassportRechecks } from '../passport-rechecks.service';
import { PassportService } from '../passport.service';
import { ProofOnArrivalService } from '../transfer/proof-on-arrival.service';
import { showFirstPictureUntil } from './first-picture';
import { loadLayout, loadedLayout } from './load-layout';
import { sharedModalStyle } from './shared-modal-style';

/** The loader blocks taps. After this many milliseconds the page's own spinner takes over. */
const loaderTime = 3000;

/** The page of one certificate. It reads the certificate on each entry, and places the layout that shows it. */
@Component({
  selector: 'app-product-detail',
  imports: [IonButton, IonContent, IonSpinner, NgComponentOutlet, TranslatePipe],
  providers: [
    AppDownloadService,
    ClaimService,
    ClaimTourService,
    OwnerActionsService,
    PassportDetailsService,
    PassportHistoryService,
    PassportLinksService,
    PassportRechecks,
    PassportService,
    ProofOnArrivalService,
    TransferredCertificateService,
    pageDialogs,
    { provide: AuthorDoubt, useFactory: () => inject(PassportService).doubt },
  ],
  templateUrl: './product-detail.page.html',
  styleUrl: './product-detail.page.scss',
  host: { '[class.web]': 'isWeb', '[class.redesigned]': 'layout()?.isRedesigned' },
})
export class ProductDetailPage implements ViewWillEnter, ViewDidEnter, ViewWillLeave, OnDestroy {
  private readonly cache = inject(CertificateCache);
  private readonly download = inject(AppDownloadService);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly loader = inject(LoaderService);
  private readonly proofOnArrival = inject(ProofOnArrivalService);
  private readonly router = inject(Router);

  protected readonly navigation = inject(NavigationService);
  protected readonly passport = inject(PassportService);
  protected readonly isWeb = inject(WhatPlatformService).isPWA();
  protected readonly isLoaderShown = signal(false);
  protected readonly isCodeReplaced = inject(PassportRechecks).isCodeReplaced;

  /** Null if it could not be downloaded. */
  protected readonly layout = toSignal(
    inject(FeatureFlipService)
      .$isFeatureFlip('newProductDetail')
      .pipe(
        switchMap((isRedesigned) => {
          const layout = loadedLayout(isRedesigned);
          return layout ? of(layout) : loadLayout(isRedesigned).catch(() => null);
        }),
      ),
  );
  /** Whether the translations are still being loaded. Without them the page would show their keys. */
  private readonly areTextsLoading = inject(TranslateService).isLoading;
  protected readonly hasFailed = computed(
    () => !this.areTextsLoading() && (this.layout() === null || this.passport.hasFailed()),
  );
  /** The redesigned layout also shows that its certificate is being read. */
  protected readonly isLayoutShown = computed(
    () =>
      !this.areTextsLoading() &&
      !this.hasFailed() &&
      !!this.layout() &&
      (this.layout()!.isRedesigned || !!this.passport.certificate()),
  );
  protected readonly isLoaded = computed(
    () => this.hasFailed() || (this.isLayoutShown() && !!this.passport.certificate()),
  );
  /** The page before stays on the screen until this one enters. */
  private readonly hasEntered = signal(false);
  private readonly isSomethingShown = computed(() => this.hasEntered() && (this.hasFailed() || this.isLayoutShown()));
  private readonly $somethingShown = toObservable(this.isSomethingShown).pipe(filter(Boolean));

  private readonly left = new Subject<void>();
  private hasLeft = false;
  /** The page's path, while the page is on the screen. */
  private shownAt?: string;

  constructor() {
    inject(StyleService).initStyle(sharedModalStyle());
    // Created now, so that they start with the first read and not with the layout.
    const tour = inject(ClaimTourService);
    inject(PassportDetailsService);
    inject(PassportHistoryService);
    inject(TransferredCertificateService);

    // Ionic reports no entry when a link leads to the passport that is on the screen.
    this.router.events
      .pipe(
        filter((event) => event instanceof NavigationEnd || event instanceof NavigationSkipped),
        filter(() => this.shownAt === this.currentPath()),
        // The page has only taken a parameter out of its address.
        filter(() => !isReplacing(this.router)),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.init());

    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    showFirstPictureUntil(this.isLoaded);
    afterRenderEffect(() => {
      const heading = host.querySelector<HTMLElement>(tour.showOnBoarding() ? 'app-onboarding-slider h2' : 'h1');
      if (this.isLoaded() && this.shownAt && heading) focusUnlessTaken(heading);
    });

    this.init(); // without waiting for the page transition
  }

  ionViewWillEnter(): void {
    this.hasEntered.set(true);
    if (this.hasLeft) this.init();
  }

  ionViewDidEnter(): void {
    this.shownAt = this.currentPath();
  }

  ionViewWillLeave(): void {
    this.hasLeft = true;
    this.shownAt = undefined;
    this.left.next();
  }

  ngOnDestroy(): void {
    this.left.next();
  }

  protected retry(): void {
    // Most browsers don't ask again for a missing file while the page is open. The app's files are on the phone. Offline,
    // the browser's own page would take the place of this one.
    if (this.isWeb && navigator.onLine) return location.reload();
    void this.cache.forgetTooLarge().then(() => this.init());
  }

  /** A certificate that is already shown is read again without the loader. */
  private init(): void {
    this.logWebVisit();
    const read = this.passport.fetchCertificate();
    void this.proofOnArrival.showIfAsked(read);
    void read.then(() => {
      if (this.isWeb && this.passport.target) this.download.fetchDeepLink();
    });
    const hasWaited = this.router.currentNavigation()?.extras.info === followsWait;
    if (!this.isSomethingShown() && !hasWaited) void this.showLoader();
    this.loader.dismiss(); // raised by the guards of the web edition
  }

  private async showLoader(): Promise<void> {
    this.isLoaderShown.set(true);
    await this.loader.during(() => firstValueFrom(race(this.$somethingShown, timer(loaderTime), this.left)), {
      onBack: () => this.navigation.back(),
    });
    this.isLoaderShown.set(false);
  }

  private logWebVisit(): void {
    if (!this.isWeb) return;
    const params = { certificateId: this.passport.target?.certificateId, method: this.passport.target?.method };
    this.eventLogger.logScreen('PWA', params);
    this.eventLogger.logEvent('deeplinkFront_Start', params);
  }

  private currentPath(): string {
    return pathOf(this.router.url);
  }
}
