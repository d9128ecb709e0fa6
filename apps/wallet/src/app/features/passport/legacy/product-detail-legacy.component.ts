import { Component, computed, effect, inject, signal, untracked, viewChild } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { ClaimSwiperComponent } from '@zerlinprivate/wallet-shared-components/passport';
import { ProductViewComponent } from '@zerlinprivate/wallet-shared-components/product-view';
import { map, type Observable } from 'rxjs';
import { statusBarOfPage } from '../../../core/platform/status-bar.service';
import { WhatPlatformService } from '../../../core/platform/what-platform.service';
import { NotificationService } from '../../messages/notification.service';
import { OnboardingSliderComponent } from '../../onboarding/tour/onboarding-slider.component';
import { ClaimTourService } from '../claim/claim-tour.service';
import { ClaimService } from '../claim/claim.service';
import { PassportHistoryService } from '../history/passport-history.service';
import { AppDownloadService } from '../landing/app-download.service';
import { ChinaFooterComponent } from '../landing/china-footer.component';
import { LandingDetailComponent } from '../landing/landing-detail.component';
import { wideScreen } from '../landing/wide-screen';
import { PassportDetailsService } from '../passport-details.service';
import { PassportLinksService } from '../passport-links.service';
import { PassportRechecks } from '../passport-rechecks.service';
import { PassportService } from '../passport.service';
import { ActionMenuService } from './action-menu.service';
import { footerDisplay, type FooterDisplayResult } from './footer-display';
import { InformationDialogsService } from './information-dialogs.service';
import { LegacyDialogsService } from './legacy-dialogs.service';
import { NotExistToastComponent } from './not-exist-toast.component';

/** The passport in its legacy look: the shared product view over the services of the page. */
@Component({
  selector: 'app-product-detail-legacy',
  imports: [
    ChinaFooterComponent,
    ClaimSwiperComponent,
    LandingDetailComponent,
    NotExistToastComponent,
    OnboardingSliderComponent,
    ProductViewComponent,
    TranslatePipe,
  ],
  providers: [ActionMenuService, InformationDialogsService, LegacyDialogsService],
  templateUrl: './product-detail-legacy.component.html',
  styleUrl: './product-detail-legacy.component.scss',
  host: { '[class.wide]': 'isWide()' },
})
export class ProductDetailLegacyComponent {
  private readonly navigation = inject(NavController);
  private readonly notifications = inject(NotificationService);
  private readonly toaster = inject(ToasterService);
  private readonly view = viewChild.required(ProductViewComponent);

  protected readonly claims = inject(ClaimService);
  protected readonly details = inject(PassportDetailsService);
  protected readonly dialogs = inject(LegacyDialogsService);
  protected readonly download = inject(AppDownloadService);
  protected readonly history = inject(PassportHistoryService);
  protected readonly information = inject(InformationDialogsService);
  protected readonly links = inject(PassportLinksService);
  protected readonly menu = inject(ActionMenuService);
  protected readonly passport = inject(PassportService);
  protected readonly rechecks = inject(PassportRechecks);
  protected readonly tour = inject(ClaimTourService);
  protected readonly isWeb = inject(WhatPlatformService).isPWA();
  /** Whether the panel with the way to the app is beside the passport. */
  protected readonly isWide = this.isWeb ? wideScreen() : signal(false);
  /** Set if the panel's code did not arrive. The passport's own footer then leads to the app. */
  protected readonly noPanel = viewChild('noPanel');

  protected readonly certificate = computed(() => this.passport.certificate()!);
  protected readonly display = computed(() => this.passport.certificateDisplay()!);
  protected readonly unreadMessages = this.countUnreadMessages();

  protected readonly footer = computed((): FooterDisplayResult =>
    footerDisplay({
      productDisplay: this.display(),
      isPWA: this.isWeb,
      method: this.passport.target?.method,
      mayBeOwner: this.passport.isClaimed() || !this.rechecks.isOwnershipKnown(),
    }),
  );

  constructor() {
    statusBarOfPage(
      () => (this.view().isScrolled() ? 'blackTextOnPage' : 'transparentBackground'),
      this.tour.showOnBoarding,
    );
    effect(() => {
      if (this.tour.showOnBoarding()) untracked(() => this.tour.displayOnBoarding({ hidesTabs: true }));
    });
  }

  protected async onSwipeClick(): Promise<void> {
    this.tour.closeOnBoarding();
    await this.claims.claim((claim) => this.dialogs.displayCongratModal(claim));
  }

  /** Whether the footer's button leads to the app, and not to the brand's own way to claim the product. */
  protected readonly leadsToApp = computed(() => !!this.footer().CTAButtonLabel && !this.display().fallbackClaim);

  protected onClickCtaButton(): Promise<void> {
    return this.leadsToApp() ? this.download.onDownloadAppClick('ctaButton') : this.links.openFallbackClaim();
  }

  protected onBrandClick(): void {
    const brandId = this.certificate().issuer?.identity.address;
    // A shared link can name any brand. The page of a genuine one would seem to vouch for the product.
    if (this.passport.isOnlyPromised()) this.toaster.show({ message: 'CertificateInfos.view.notChecked' });
    else if (brandId) void this.navigation.navigateForward(['/tab/brand-page', brandId]);
  }

  /** `overlayImg` is the address of the brand's frame for the photo. */
  protected onClickShareBtn(overlayImg: string): void {
    if (this.display().isOwner) {
      void this.navigation.navigateForward('/share-photo', { queryParams: { overlayImg } });
    } else {
      const reason = this.passport.certificate()?.owner ? 'actionLink.notTheOwner' : 'ownershipNotChecked';
      this.toaster.show({ message: `CertificateInfos.${reason}` });
    }
  }

  private countUnreadMessages(): Observable<number> {
    const { certificateId, network } = this.passport.target!;
    return this.notifications
      .$notificationUnreadFilterByCertificateId(certificateId, network)
      .pipe(map(({ length }) => length));
  }

  /** Scrolls to the section that the tour's step explains. */
  protected onBoardingStepHandler(stepIndex: number): void {
    const view = this.view();
    const [pictures, description, links] = [view.productMainImg(), view.walletDescription(), view.productLinks()].map(
      (section) => section?.nativeElement,
    );
    if (!pictures || !description || !links) return;
    const top = [0, pictures.offsetTop - 200, description.offsetTop - 100, links.offsetTop - 100, 0][stepIndex];
    if (top !== undefined) void view.scrollElement().scrollToPoint(0, top, 300);
  }
}
