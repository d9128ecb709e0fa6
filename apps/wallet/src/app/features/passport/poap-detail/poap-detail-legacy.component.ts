import { Component, inject, viewChild } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import {
  DisplayMapperService,
  brandImageLogo,
  lineOf,
  type EventDisplay,
  type ExternalContent,
} from '@zerlinprivate/wallet-shared-components/display';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import {
  CongratOnClaimModalComponent,
  ProductInfoHistoryComponent,
} from '@zerlinprivate/wallet-shared-components/modals';
import { ProductViewComponent } from '@zerlinprivate/wallet-shared-components/product-view';
import { singleFlight } from '../../../core/helpers/single-flight';
import { openBrandLink } from '../../../core/platform/brand-address';
import { BrowserService } from '../../../core/platform/browser.service';
import { statusBarOfPage } from '../../../core/platform/status-bar.service';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { Dialogs } from '../../../core/ui/dialogs';
import { tellIfNotOpened } from '../../../core/ui/tell-if-not-opened';
import { PoapService } from '../../badges/poap.service';
import { BadgePassportService } from './badge-passport.service';
import { ClaimBadgeService } from './claim-badge.service';

const card = 'auto-height middle';

/** The legacy look of an attendance badge: the passport of a product, less what a badge does not have. */
@Component({
  selector: 'app-poap-detail-legacy',
  imports: [ProductViewComponent],
  styles: ':host { display: contents; }',
  template: `
    <app-product-view
      [certificateDisplay]="passport.display()"
      [identity]="passport.identity()"
      [displayNavBar]="true"
      [displayOwnerBar]="false"
      [displayViewCert]="false"
      [isRequestableButton]="passport.isClaimable()"
      [isClaiming]="claims.isClaiming()"
      [requestableFooter]="passport.isOwner() || !!passport.linkUse()"
      [isClaimUnconfirmed]="passport.linkUse() === 'unconfirmed'"
      (onSwipeClick)="onSwipeClick()"
      (onBrandClick)="onBrandClick()"
      (onLinkClick)="onLinkClick($event)"
      (onClickHistory)="onClickHistory()"
    />
  `,
})
export class PoapDetailLegacyComponent {
  private readonly browser = inject(BrowserService);
  private readonly dialogs = inject(Dialogs);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly mapper = inject(DisplayMapperService);
  private readonly navigation = inject(NavController);
  private readonly poap = inject(PoapService);
  private readonly toaster = inject(ToasterService);
  private readonly translate = inject(TranslateService);

  protected readonly claims = inject(ClaimBadgeService);
  protected readonly passport = inject(BadgePassportService);
  private readonly view = viewChild.required(ProductViewComponent);

  constructor() {
    statusBarOfPage(() => (this.view().isScrolled() ? 'blackTextOnPage' : 'transparentBackground'));
  }

  protected onBrandClick(): void {
    void this.navigation.navigateForward(['/tab/brand-page', this.poap.poapAddress]);
  }

  protected onLinkClick({ url }: ExternalContent): void {
    if (url) void tellIfNotOpened(this.toaster, openBrandLink(this.browser, url));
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
        displayEvents: this.events(),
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

  /** The badge's history, translated: the mapper's titles are English. It gives the event's start the id 0, its end 1. */
  private events(): EventDisplay[] {
    const poapNFT = this.passport.badge()!;
    const name = lineOf(poapNFT.event.name) ?? '';
    const titles = ['Badges.starts', 'Badges.ends'].map((key) => this.translate.instant(key, { name }) as string);
    const events = this.mapper.poapToEventDisplayMapper({ poapNFT, identity: this.passport.identity() });
    return events.map((event) => ({ ...event, title: titles[Number(event.id)] ?? event.title }));
  }
}
