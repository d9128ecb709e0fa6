import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import type { GivenLinkType } from '@zerlinprivate/wallet-shared-components/given-links';
import { filter, merge } from 'rxjs';
import { singleFlight } from '../../../../core/helpers/single-flight';
import { collectionUrl, pathOf } from '../../../../core/platform/app-urls';
import { NavigationService } from '../../../../core/platform/navigation.service';
import { EventLoggerService } from '../../../../core/reporting/event-logger.service';
import { Dialogs } from '../../../../core/ui/dialogs';
import { pictureOf } from '../../../../core/ui/kit/media/media-carousel-item';
import { sheetIcon } from '../../../../core/ui/kit/sheet/sheet-icon';
import type { SheetHeader } from '../../../../core/ui/kit/sheet/sheet.component';
import { IsAuthGuard, toProveOwnership } from '../../../unlock/is-auth.guard';
import { SessionService } from '../../../unlock/session.service';
import { PassportService } from '../../passport.service';
import { CertificateLinkDialogs, type OwnCertificate } from '../../transfer/certificate-link-dialogs.service';
import { ShownProduct } from '../shown-product';

const cssClass = 'modal--bottom';

/**
 * Opens the sheets in which an owner proves the ownership of the certificate, or passes it on. Each call asks for the
 * PIN first, and resolves when its last sheet is closed.
 */
@Injectable()
export class TransferSheets {
  private readonly auth = inject(IsAuthGuard);
  private readonly dialogs = inject(Dialogs);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly links = inject(CertificateLinkDialogs);
  private readonly navigation = inject(NavigationService);
  private readonly passport = inject(PassportService);
  private readonly session = inject(SessionService);
  private readonly shown = inject(ShownProduct);
  private readonly translate = inject(TranslateService);

  readonly openTransferChoiceModal = singleFlight(async (): Promise<void> => {
    this.log('TransferChoice');
    if (!(await this.hasFreshPin())) return;
    const { TransferChoiceModalComponent } = await import('./transfer-choice-modal.component');
    const choice = await this.dialogs.modal(TransferChoiceModalComponent, {
      cssClass,
      inputs: { header: this.header('transfer') },
      closeOn: merge(this.links.$outdated(this.ownCertificate()), this.session.$changesHands()),
    });
    if (choice === 'transferWithZerlin') await this.openTransferProofModal('transfer');
    // The user may have taken minutes to choose.
    if (choice === 'transferAnyAddress' && (await this.hasFreshPin())) await this.openTransferAddressModal();
  });

  readonly proveOwnership = singleFlight(async (): Promise<void> => {
    if (await this.auth.isAuth(toProveOwnership)) await this.openTransferProofModal('proof');
  });

  private hasFreshPin(): Promise<boolean> {
    return this.auth.isAuth({ purpose: 'TransferCertificate.TransferOwnership', takesTime: true });
  }

  private async openTransferProofModal(type: GivenLinkType): Promise<void> {
    const own = this.ownCertificate();
    const { TransferProofModalComponent } = await import('./transfer-proof-modal.component');
    await this.dialogs.modal(TransferProofModalComponent, {
      cssClass,
      inputs: { type, header: this.header(type), linkCodeCreation: this.links.linkCreation(type, own) },
      closeOn: this.links.$outdated(own),
    });
  }

  private async openTransferAddressModal(): Promise<void> {
    this.log('TransferToAnyAddressForm');
    const own = this.ownCertificate();
    const { TransferAddressModalComponent } = await import('./transfer-address-modal.component');
    await this.dialogs.modal(TransferAddressModalComponent, {
      cssClass,
      inputs: {
        header: this.header('transfer'),
        wallet: await this.passport.withWallet((wallet) => wallet),
        certificate: own.certificate,
        item: { url: pictureOf(this.shown.carouselItems()), legend: this.shown.summary()?.name },
        $outdated: merge(
          this.links.$outdated(own),
          this.navigation.leaving(this.passport.path),
          this.session.$changesHands(),
        ),
      },
      staysOpen: true,
      closeOn: this.$elsewhere(),
    });
  }

  /** Emits when neither this passport is shown, nor the collection, to which it gives way after a transfer. */
  private $elsewhere() {
    return this.navigation.currentRoute.pipe(
      filter((url) => ![this.passport.path, collectionUrl, this.navigation.homeUrl].includes(pathOf(url))),
    );
  }

  private header(type: GivenLinkType): SheetHeader {
    const [title, icon] =
      type === 'proof'
        ? (['TransferCertificate.shareOwnership', 'icon-owner'] as const)
        : (['TransferCertificate.TransferOwnership', 'icon-transfer-ownership'] as const);
    return { title: this.translate.instant(title) as string, icon: sheetIcon(icon) };
  }

  private ownCertificate(): OwnCertificate {
    const { network } = this.passport.target!;
    return { certificate: this.passport.certificate()!, network };
  }

  private log(event: string): void {
    const { id, identity } = this.shown.summary()!;
    const { network } = this.passport.target!;
    this.eventLogger.logEvent(event, { certificateId: id, issuer: identity?.address, network });
  }
}
