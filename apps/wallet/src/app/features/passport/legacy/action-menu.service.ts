import { Injectable, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { brandLinkType } from '@zerlinprivate/wallet-shared-components/display';
import { Events, LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import type { ActionMenuItem } from '@zerlinprivate/wallet-shared-components/modals';
import { Subject, firstValueFrom } from 'rxjs';
import { isWebAddress, parseUrl } from '../../../core/helpers/parse-url';
import { singleFlight } from '../../../core/helpers/single-flight';
import { passportUrl } from '../../../core/platform/app-urls';
import { FeatureFlipService } from '../../../core/platform/feature-flip.service';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { Dialogs } from '../../../core/ui/dialogs';
import { announceTransferOut } from '../../certificates/news/transfers-out';
import { GenericCustodialService } from '../../custodial/generic-custodial.service';
import { IsAuthGuard, toProveOwnership } from '../../unlock/is-auth.guard';
import { SessionService } from '../../unlock/session.service';
import { loadModals } from '../load-modals';
import { OwnerActionsService } from '../owner-actions.service';
import { PassportDetailsService } from '../passport-details.service';
import { PassportLinksService } from '../passport-links.service';
import { PassportService } from '../passport.service';
import { CertificateLinkDialogs, type OwnCertificate } from '../transfer/certificate-link-dialogs.service';

interface MenuEntry extends ActionMenuItem {
  /** For a modal, resolves when it is closed. */
  open: () => Promise<unknown>;
  /** It opens a dialog that closes once the PIN is five minutes old. */
  takesTime?: boolean;
  /** The menu stays open, for the user who comes back from the web page. */
  keepsMenu?: boolean;
}

/** Milliseconds for which the menu waits to learn whether the brand has wallets of its own. Mostly that is cached. */
const providerTimeout = 1000;
const card = 'middle auto-height';

/** The owner's menu of the legacy passport, and what each of its entries does. */
@Injectable()
export class ActionMenuService {
  private readonly actions = inject(OwnerActionsService);
  private readonly auth = inject(IsAuthGuard);
  private readonly brandWallets = inject(GenericCustodialService);
  private readonly details = inject(PassportDetailsService);
  private readonly dialogs = inject(Dialogs);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly events = inject(Events);
  private readonly flips = inject(FeatureFlipService);
  private readonly linkDialogs = inject(CertificateLinkDialogs);
  private readonly links = inject(PassportLinksService);
  private readonly loader = inject(LoaderService);
  private readonly navigation = inject(NavController);
  private readonly passport = inject(PassportService);
  private readonly session = inject(SessionService);
  private readonly toaster = inject(ToasterService);

  private readonly actionMenuItemStatic: MenuEntry[] = [
    {
      title: 'CertificateInfos.shareCertificate',
      open: () => this.linkDialogs.showProofModal(this.ownCertificate(), this.dialogs),
    },
    {
      title: 'CertificateInfos.transferCertificate',
      open: () => this.linkDialogs.showTransferModal(this.ownCertificate(), this.dialogs),
    },
    { title: 'CertificateInfos.showMyCertificate', open: () => this.showMyCertificate() },
  ];

  private readonly featureFlippedItems: (MenuEntry & { featureName: string })[] = [
    { featureName: 'resell', title: 'CertificateInfos.resell', open: () => this.actions.resell() },
    {
      featureName: 'lost',
      title: 'CertificateInfos.toggleMissingStatus',
      open: () => this.declareMissing(),
      takesTime: true,
    },
    {
      featureName: 'deletePassport',
      title: 'CertificateInfos.deletePassport',
      open: () => this.deletePassport(),
      takesTime: true,
    },
    { featureName: 'export-mnemonic', title: 'ExportMnemonics.fromWallet.title', open: () => this.exportMnemonic() },
  ];

  readonly onClickMore = singleFlight(async (event: Event): Promise<void> => {
    const actionMenuItems = await this.generateActionMenuItems();
    const $chosen = new Subject<void>();
    let chosen: MenuEntry | undefined;
    const onClickItem = singleFlight(async (index: number) => {
      const entry = actionMenuItems[index]!;
      // Somebody else may have chosen it, so the PIN page says what follows, but not in a brand's words.
      const { keepsMenu, takesTime, title } = entry;
      if (!(await this.auth.isAuth(keepsMenu ? toProveOwnership : { purpose: title, takesTime }))) return;
      if (keepsMenu) await entry.open();
      else {
        chosen = entry;
        $chosen.next();
      }
    });
    const { ProdPopoverComponent } = await loadModals();
    await this.dialogs.popover(ProdPopoverComponent, {
      inputs: { actionMenuItems, onClickItem },
      cssClass: 'popoverMore',
      event,
      closeOn: $chosen,
    });
    // Only now: a modal gives the focus back to what had it before, which must not be a row of the closed menu.
    await chosen?.open();
  });

  private async generateActionMenuItems(): Promise<MenuEntry[]> {
    const isActivated = await Promise.all(
      this.featureFlippedItems.map(({ featureName }) => this.featureActivated(featureName)),
    );
    const flipped = this.featureFlippedItems.filter((_, index) => isActivated[index]);
    return [...this.actionMenuItemStatic, ...flipped, ...this.brandLinks()];
  }

  private featureActivated(featureName: string): Promise<boolean> {
    if (featureName !== 'export-mnemonic') return firstValueFrom(this.flips.$isFeatureFlipOnce(featureName));
    const { certificate, network } = this.ownCertificate();
    const brandId = certificate.issuer?.identity.address;
    if (!brandId) return Promise.resolve(false);
    const hasProvider = firstValueFrom(this.brandWallets.hasBrandCustodialWalletProvider(brandId, network));
    return withTimeout(providerTimeout, hasProvider).catch(() => false);
  }

  /** They stand among the wallet's own entries, and their pages get an access token: they must not be a forger's. */
  private brandLinks(): MenuEntry[] {
    const { isCertificateValid, links } = this.passport.certificateDisplay()!;
    if (!isCertificateValid) return [];
    return links.flatMap(({ type, title, url = '' }) =>
      brandLinkType(type).legacy === 'menu' && isWebAddress(parseUrl(url))
        ? [
            {
              title: title || url,
              keepsMenu: true,
              open: () => this.links.onLinkClick({ url, type: 'zerlinAccessTokenAuthLink' }),
            },
          ]
        : [],
    );
  }

  private ownCertificate(): OwnCertificate {
    return {
      certificate: this.passport.certificate()!,
      network: this.passport.target!.network,
    };
  }

  private showMyCertificate(): Promise<unknown> {
    const { certificateId, network } = this.passport.target!;
    return this.navigation.navigateForward([passportUrl, network, certificateId, 'myCertificate']);
  }

  private async declareMissing(): Promise<void> {
    const { certificateId } = this.passport.target!;
    const isKnown = this.details.lostStatus() && !this.details.unreadParts().has('lostStatus');
    if (!isKnown && !(await this.loader.during(() => this.details.readLostStatus()))) {
      return this.toaster.toastMessage('Generic.checkConnection');
    }
    const { DeclareLostComponent } = await this.loader.prolong(loadModals);
    await this.dialogs.modal(DeclareLostComponent, {
      inputs: {
        certificateId,
        certificate: this.passport.certificate(),
        isLost: this.details.isMissing,
        onToggleLost: this.actions.onToggleMissing,
        logScreen: this.eventLogger.logScreen,
      },
      cssClass: card,
      closeOn: this.session.$changesHands(),
    });
  }

  private async deletePassport(): Promise<void> {
    const { DeletePassportComponent } = await import('../delete-passport/delete-passport.component');
    const isDestroyed = await this.dialogs.modal(DeletePassportComponent, {
      inputs: { destroy: this.actions.deletePassport },
      cssClass: card,
      closeOn: this.session.$changesHands(),
    });
    if (isDestroyed) announceTransferOut(this.events, this.passport.target!);
  }

  private async exportMnemonic(): Promise<void> {
    const { ExportMnemonicComponent } = await import('../../custodial/share-with-brand/export-mnemonic.component');
    const { certificate, network } = this.ownCertificate();
    await this.dialogs.modal(ExportMnemonicComponent, { inputs: { certificate, network }, cssClass: card });
  }
}
