import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { TranslateService } from '@ngx-translate/core';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { claimedText } from '@zerlinprivate/wallet-shared-components/display';
import { filter, firstValueFrom, map, switchMap, take } from 'rxjs';
import { WhatPlatformService } from '../../../core/platform/what-platform.service';
import type { IconConfig } from '../../../core/ui/kit/icon.component';
import { PoapService } from '../../badges/poap.service';
import { isProductAuthentic } from '../../certificates/product-summary/product-summary';
import { NotificationService } from '../../messages/notification.service';
import { ClaimTourService } from '../claim/claim-tour.service';
import { ClaimService, type Congratulate } from '../claim/claim.service';
import { PassportHistoryService } from '../history/passport-history.service';
import { AppDownloadService } from '../landing/app-download.service';
import { ChinaFooterComponent } from '../landing/china-footer.component';
import { LandingDetailComponent } from '../landing/landing-detail.component';
import { wideScreen } from '../landing/wide-screen';
import { PassportDetailsService } from '../passport-details.service';
import { PassportLinksService } from '../passport-links.service';
import { PassportRechecks } from '../passport-rechecks.service';
import { PassportService } from '../passport.service';
import { ProofOnArrivalService } from '../transfer/proof-on-arrival.service';
import { ClaimSheets } from './claim-sheets.service';
import { passportFooter } from './passport-footer';
import { ProductDetailNewComponent, type PassportActionButton } from './product-detail-new.component';
import { ShownCertificate } from './shown-certificate';
import { ShownProduct } from './shown-product';
import { PassportSheets } from './sheets/passport-sheets.service';
import { TransferSheets } from './transfer/transfer-sheets.service';

/** Milliseconds for which the tour waits to learn whether the wallet has badges. */
const badgesTimeout = 5000;

/** The passport of a certificate in the redesigned look, over the services of the page. */
@Component({
  selector: 'app-certificate-passport',
  imports: [ChinaFooterComponent, LandingDetailComponent, ProductDetailNewComponent],
  providers: [ClaimSheets, PassportSheets, TransferSheets, { provide: ShownProduct, useClass: ShownCertificate }],
  templateUrl: './certificate-passport.component.html',
  styleUrl: './certificate-passport.component.scss',
  host: { '[class.wide]': 'isWide()' },
})
export class CertificatePassportComponent {
  private readonly claimSheets = inject(ClaimSheets);
  protected readonly details = inject(PassportDetailsService);
  private readonly links = inject(PassportLinksService);
  private readonly notifications = inject(NotificationService);
  private readonly poap = inject(PoapService);
  protected readonly shown = inject(ShownProduct);
  private readonly tour = inject(ClaimTourService);
  private readonly $tourClosed = toObservable(this.tour.showOnBoarding).pipe(filter((isShown) => !isShown));
  private readonly transfers = inject(TransferSheets);
  private readonly translate = inject(TranslateService);

  protected readonly isWeb = inject(WhatPlatformService).isPWA();
  /** Whether the panel with the way to the app is beside the passport. */
  protected readonly isWide = this.isWeb ? wideScreen() : signal(false);
  protected readonly download = inject(AppDownloadService);
  protected readonly claims = inject(ClaimService);
  protected readonly history = inject(PassportHistoryService);
  protected readonly passport = inject(PassportService);
  protected readonly rechecks = inject(PassportRechecks);

  private readonly unreadMessages = toSignal(
    toObservable(this.passport.certificate).pipe(
      filter(Boolean),
      take(1),
      map(() => this.passport.target!),
      switchMap(({ certificateId, network }) =>
        this.notifications.$notificationUnreadFilterByCertificateId(certificateId, network),
      ),
      map(({ length }) => length),
    ),
    { initialValue: 0 },
  );

  protected readonly buttons = computed((): PassportActionButton[] => {
    const button = (title: string, name: IconConfig['name'], action: () => unknown): PassportActionButton => ({
      title: this.translate.instant(`ProductDetails.${title}`) as string,
      icon: { name, fontSize: 28 },
      action,
    });
    const hasUnread = this.unreadMessages() > 0;
    const messages = button('notifications', hasUnread ? 'icon-unread' : 'icon-chat', () =>
      this.links.navigateToMessage(),
    );
    if (hasUnread) messages.iconLabel = this.translate.instant('Notification.unread') as string;
    return [
      messages,
      button('prove', 'icon-owner', this.transfers.proveOwnership),
      button('transfer', 'icon-transfer-ownership', this.transfers.openTransferChoiceModal),
    ];
  });

  /** A logo is a mark too: only a genuine brand's stands beside the passport. */
  protected readonly brandLogo = computed(() => {
    const product = this.shown.summary();
    return product && isProductAuthentic(product) ? product.identity?.brandLogoHeaderReversed : undefined;
  });

  protected readonly footer = computed(() => {
    const product = this.shown.summary();
    if (!product) return {};
    return passportFooter({
      product,
      method: this.passport.target?.method,
      isClaimed: this.passport.isClaimed(),
      ownershipCheck: this.rechecks.ownershipCheck(),
      isCodeReplaced: this.rechecks.isCodeReplaced(),
      proof: this.details.proof(),
      isWeb: this.isWeb,
      translate: (key, params) => this.translate.instant(key, params) as string,
    });
  });

  constructor() {
    inject(ProofOnArrivalService).showProof = this.transfers.proveOwnership;
    this.claims.pendingSlide = 'onSwipeCompletePending';
    effect(() => {
      if (this.tour.showOnBoarding()) untracked(() => void this.showOnBoarding());
    });
  }

  protected async onClaim(): Promise<void> {
    this.tour.closeOnBoarding();
    const congratulate: Congratulate = ({ isPending }) =>
      this.claimSheets.openClaimCongratsModal(
        isPending
          ? 'CertificateInfos.claimCongrat.descriptionPending'
          : claimedText(isProductAuthentic(this.shown.summary()!)),
      );
    this.claimSheets.preloadCongratulation();
    await this.claims.claim(congratulate, (work) => work()); // the slider shows the progress
  }

  private async showOnBoarding(): Promise<void> {
    this.tour.displayOnBoarding({ hidesTabs: false });
    const isNewcomer = this.tour.hasNoCertificate() && !(await this.hasBadges());
    if (isNewcomer) await this.claimSheets.openOnBoardingModal(this.$tourClosed); // the claim closes it
    this.tour.closeOnBoarding();
  }

  private async hasBadges(): Promise<boolean> {
    const badges = withTimeout(badgesTimeout, firstValueFrom(this.poap.getMyPoapNfts()));
    return (await badges.catch(() => [])).length > 0;
  }
}
