import { Injectable, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { authenticityOf, type ExternalContent } from '@zerlinprivate/wallet-shared-components/display';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { firstValueFrom } from 'rxjs';
import { singleFlight } from '../../core/helpers/single-flight';
import { passportUrl } from '../../core/platform/app-urls';
import { openBrandLink } from '../../core/platform/brand-address';
import { BrowserService } from '../../core/platform/browser.service';
import { certificateRoute } from '../../core/platform/certificate-route';
import { WhatPlatformService } from '../../core/platform/what-platform.service';
import { tellIfNotOpened } from '../../core/ui/tell-if-not-opened';
import { ExternalContentService } from '../brand-links/external-content.service';
import { tokenIdOf } from '../certificates/reading/token-id-of';
import { HandleLinkService } from '../incoming-links/handle-link.service';
import { PassportService } from './passport.service';

/** Opens what a passport leads to: the brand's links, and its messages. */
@Injectable()
export class PassportLinksService {
  private readonly browser = inject(BrowserService);
  private readonly externalContent = inject(ExternalContentService);
  private readonly handleLinkService = inject(HandleLinkService);
  private readonly navigation = inject(NavController);
  private readonly passport = inject(PassportService);
  private readonly toaster = inject(ToasterService);
  private readonly isWeb = inject(WhatPlatformService).isPWA();

  onLinkClick(link: ExternalContent): Promise<void> {
    const { certificateId, network } = this.passport.target!;
    const certificate = this.passport.certificate();
    return this.externalContent.onLinkClick(link, {
      isOwner: certificate?.owner?.isOwner ?? null,
      isPending: this.passport.isClaimed(),
      certificateId: tokenIdOf(certificateId),
      network,
      claimable: !!this.passport.certificateDisplay()?.isRequestable,
      authenticity: authenticityOf(certificate),
    });
  }

  navigateToMessage(): void {
    const { certificateId, network } = this.passport.target!;
    void this.navigation.navigateForward([passportUrl, 'notification', network, certificateId]);
  }

  /** Follows the brand's own way to claim the product: a link to another certificate, or a web page. */
  readonly openFallbackClaim = singleFlight(async (): Promise<void> => {
    const url = this.passport.certificateDisplay()?.fallbackClaim?.url;
    if (!url) return;
    // A browser opens certificate links too, but after a wait it would block the new page as a pop-up.
    const link = this.isWeb ? undefined : await firstValueFrom(this.handleLinkService.tryLink(url));
    if (typeof link === 'object') {
      const network = link.network ?? this.passport.target?.network;
      await this.handleLinkService.redirectWithFirstNavigation(certificateRoute({ ...link, network }));
    } else if (link === undefined) {
      await tellIfNotOpened(this.toaster, openBrandLink(this.browser, url));
    }
  });
}
