import { Injectable, inject } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import {
  authenticityTexts,
  brandLinkType,
  doubtOf,
  type ExternalContent,
} from '@zerlinprivate/wallet-shared-components/display';
import { untilConfirmed } from '@zerlinprivate/wallet-shared-components/confirmation';
import { LoaderService, ToasterService, isScriptAddress } from '@zerlinprivate/wallet-shared-components/frame';
import { extractYoutubeId } from '@zerlinprivate/wallet-shared-components/passport';
import { ZerlinService } from '../../core/account/zerlin.service';
import { singleFlight } from '../../core/helpers/single-flight';
import { brandAddress } from '../../core/platform/brand-address';
import { BrowserService } from '../../core/platform/browser.service';
import { EventLoggerService } from '../../core/reporting/event-logger.service';
import { isMissingPart } from '../../core/reporting/missing-part';
import { Dialogs } from '../../core/ui/dialogs';
import { OpenFileService } from '../../core/ui/open-file.service';
import { tellNotOpened } from '../../core/ui/tell-if-not-opened';
import { MIVEXService } from '../rooms/mivex.service';
import { IsAuthGuard, toProveOwnership } from '../unlock/is-auth.guard';
import { isActionLink } from './action-link';
import { isLinkAllowed, type LinkedProduct } from './allowed-links';
import { ZerlinBlockchainActionService } from './zerlin-blockchain-action.service';

/** The certificate that a tapped link belongs to, as its viewer sees it. */
export interface NftLinkInfo extends LinkedProduct {
  /** Null while it is unknown. */
  isOwner: boolean | null;
  isPending: boolean;
  network: Network;
  /** The viewer may still claim the certificate. */
  claimable: boolean;
}

/** Decides by its type what a tap on a brand's link does, wherever the link stands. */
@Injectable({ providedIn: 'root' })
export class ExternalContentService {
  private readonly actions = inject(ZerlinBlockchainActionService);
  private readonly browser = inject(BrowserService);
  private readonly dialogs = inject(Dialogs);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly files = inject(OpenFileService);
  private readonly guard = inject(IsAuthGuard);
  private readonly loader = inject(LoaderService);
  private readonly rooms = inject(MIVEXService);
  private readonly toaster = inject(ToasterService);
  private readonly zerlin = inject(ZerlinService);

  /** The user is told of a failure. */
  readonly onLinkClick = singleFlight(async (link: ExternalContent, nftLinkInfo: NftLinkInfo): Promise<void> => {
    if (!link.url || isScriptAddress(link.url)) return;
    if (!isLinkAllowed(link, nftLinkInfo)) {
      this.toaster.show({ message: authenticityTexts[nftLinkInfo.authenticity] });
      return;
    }
    try {
      await this.open(link, link.url, nftLinkInfo);
    } catch (error) {
      if (isMissingPart(error)) throw error;
      console.warn('The link was not opened', error);
      tellNotOpened(this.toaster, error);
    }
  });

  private async open(link: ExternalContent, written: string, certificate: NftLinkInfo): Promise<void> {
    const { opens } = brandLinkType(link.type);
    if (opens === 'page' && isActionLink(written)) {
      if (!this.isForOwner(certificate)) return;
      return this.actions.handleLink(written, certificate.network, certificate.certificateId);
    }
    if (opens === 'video' && extractYoutubeId(written)) return this.playVideo(link, certificate);
    const url = brandAddress(written);
    if (!url) throw new Error('The address has no scheme, or is mistyped');
    switch (opens) {
      case 'pageWithProof':
        return this.openWithProof(url, 'proof', certificate);
      case 'pageWithToken':
        return this.openWithProof(url, 'zerlinAccessToken', certificate);
      case 'file':
        return this.files.open(url);
      case 'room':
        return this.rooms.navigateToMIVEXLink(url);
      case 'phoneBrowser':
        return this.browser.openBrowserSystem(url);
      case 'video': // one that the player can't show, such as a Short, a channel or a playlist
      case 'page':
        return this.browser.openBrowser(url);
    }
  }

  /** Whoever gets the address can prove that the product is theirs, so the PIN is asked for. */
  private async openWithProof(
    url: string,
    type: 'proof' | 'zerlinAccessToken',
    certificate: NftLinkInfo,
  ): Promise<void> {
    if (!this.isForOwner(certificate) || !(await this.guard.unlock(toProveOwnership))) return;
    const { certificateId, network } = certificate;
    const provingUrl = await this.loader.during(async () => {
      const { methods } = await this.zerlin.waitForWallet(network);
      return untilConfirmed(methods.createAuthURL({ url, certificateId, type }));
    });
    await this.browser.openBrowser(provingUrl);
  }

  private async playVideo(link: ExternalContent, { authenticity }: NftLinkInfo): Promise<void> {
    const { ProductInfoYoutubeComponent } = await this.loader.load(
      () => import('@zerlinprivate/wallet-shared-components/modals'),
    );
    await this.dialogs.modal(ProductInfoYoutubeComponent, {
      inputs: { link, logScreen: this.eventLogger.logScreen },
      cssClass: 'auto-height middle',
      doubt: () => doubtOf(authenticity),
    });
  }

  /** Whether the viewer owns the certificate. If not, or if nobody knows, a toast says so. */
  private isForOwner({ isOwner }: NftLinkInfo): boolean {
    if (isOwner === null) this.toaster.show({ message: 'CertificateInfos.ownershipNotChecked' });
    if (isOwner === false) this.toaster.show({ message: 'CertificateInfos.actionLink.notTheOwner' });
    return !!isOwner;
  }
}
