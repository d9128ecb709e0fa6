import { Component, ElementRef, afterRenderEffect, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import type { ViewDidEnter } from '@ionic/angular';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import {
  DisplayMapperService,
  brandImageLogo,
  type ExternalContent,
} from '@zerlinprivate/wallet-shared-components/display';
import { StyleService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import {
  CongratOnClaimModalComponent,
  ProductInfoHistoryComponent,
} from '@zerlinprivate/wallet-shared-components/modals';
import { addIcons } from 'ionicons';
import { arrowBack, chevronBack } from 'ionicons/icons';
import { singleFlight } from '../../../core/helpers/single-flight';
import { BackWithinTab } from '../../../core/platform/back-within-tab';
import { BrowserService } from '../../../core/platform/browser.service';
import { FeatureFlipService } from '../../../core/platform/feature-flip.service';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { Dialogs } from '../../../core/ui/dialogs';
import { focusUnlessTaken } from '../../../core/ui/focus-unless-taken';
import { pageDialogs } from '../../../core/ui/page-dialogs';
import { ReadFailedComponent } from '../../../core/ui/read-failed.component';
import { tellIfNotOpened } from '../../../core/ui/tell-if-not-opened';
import { PoapService } from '../../badges/poap.service';
import { BadgePassportComponent } from '../redesign/badge-passport.component';
import { NotExistToastComponent } from '../legacy/not-exist-toast.component';
import { sharedModalStyle } from '../product-detail/shared-modal-style';
import { BadgePassportService } from './badge-passport.service';
import { ClaimBadgeService } from './claim-badge.service';
import { PoapDetailLegacyComponent } from './poap-detail-legacy.component';

const card = 'auto-height middle';

/** An attendance badge, shown like the passport of a product. On a claim link it can be claimed. */
@Component({
  selector: 'app-poap-detail',
  imports: [
    BadgePassportComponent,
    IonContent,
    IonIcon,
    IonSpinner,
    NotExistToastComponent,
    PoapDetailLegacyComponent,
    ReadFailedComponent,
    TranslatePipe,
  ],
  providers: [BackWithinTab, BadgePassportService, ClaimBadgeService, pageDialogs],
  templateUrl: './poap-detail.page.html',
  styleUrl: './poap-detail.page.scss',
  host: { '[class.redesigned]': 'isRedesigned()' },
})
export class PoapDetailPage implements ViewDidEnter {
  private readonly claims = inject(ClaimBadgeService);
  private readonly browser = inject(BrowserService);
  private readonly dialogs = inject(Dialogs);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly mapper = inject(DisplayMapperService);
  private readonly navigation = inject(NavController);
  private readonly poap = inject(PoapService);
  private readonly toaster = inject(ToasterService);
  private readonly tokenId = inject(ActivatedRoute).snapshot.paramMap.get('tokenId') ?? undefined;

  protected readonly onClickNavBack = inject(BackWithinTab).go;
  protected readonly passport = inject(BadgePassportService);
  protected readonly isRedesigned = toSignal(inject(FeatureFlipService).$isFeatureFlip('newProductDetail'));

  constructor() {
    addIcons({ arrowBack, chevronBack });
    inject(StyleService).initStyle(sharedModalStyle());

    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const isShown = computed(() => !!this.passport.badge());
    afterRenderEffect(() => {
      const heading = host.querySelector<HTMLElement>('h1');
      if (isShown() && heading) focusUnlessTaken(heading);
    });
  }

  ionViewDidEnter(): void {
    this.eventLogger.logScreen('poap-details', { certificateId: this.tokenId, type: 'poap' });
  }

  protected onBrandClick(): void {
    void this.navigation.navigateForward(['/tab/brand-page', this.poap.poapAddress]);
  }

  protected onLinkClick({ url }: ExternalContent): void {
    if (url) void tellIfNotOpened(this.toaster, this.browser.openBrowserSystem(url));
  }

  protected onSwipeClick(): Promise<void> {
    return this.claims.claim(() => this.displayCongratModal());
  }

  /** It stays open when the page of the new badge takes the place of this one. */
  private displayCongratModal(): Promise<void> {
    const { logEvent, logScreen } = this.eventLogger;
    const [certificateId, certificateDisplay] = [this.passport.tokenId(), this.passport.display()];
    const descriptionKey = 'Badges.claimed'; // the usual text speaks of a product, and anybody can name a badge after one
    return this.dialogs.modal(CongratOnClaimModalComponent, {
      inputs: { certificateId, certificateDisplay, descriptionKey, logEvent, logScreen },
      cssClass: card,
    });
  }

  protected readonly onClickHistory = singleFlight(async () => {
    const identity = this.passport.identity();
    await this.dialogs.modal(ProductInfoHistoryComponent, {
      inputs: {
        displayEvents: this.mapper.poapToEventDisplayMapper({ poapNFT: this.passport.badge()!, identity }),
        certificateDisplay: this.passport.display(),
        certificateId: this.passport.tokenId(),
        identityBase: identity,
        address: this.passport.address(),
        brandLogoHeader: brandImageLogo(identity, ['brandLogoHeader']),
        logScreen: this.eventLogger.logScreen,
      },
      cssClass: card,
    });
  });
}
