import { Injectable, inject } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import type { CertificateLink, CertificateSummary } from '@zerlin/zerlinjs';
import { authenticityOf, doubtOf } from '@zerlinprivate/wallet-shared-components/display';
import { Events } from '@zerlinprivate/wallet-shared-components/frame';
import { GivenLinks, type GivenLinkType } from '@zerlinprivate/wallet-shared-components/given-links';
import { distinctUntilChanged, filter, merge, skip, type Observable } from 'rxjs';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { singleFlight } from '../../../core/helpers/single-flight';
import { SharingService } from '../../../core/platform/sharing.service';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import type { Dialogs } from '../../../core/ui/dialogs';
import { transfersOut } from '../../certificates/news/transfers-out';
import { SessionService } from '../../unlock/session.service';
import { loadModals } from '../load-modals';
import { createCertificateProofLink, createCertificateRequestOwnershipLink } from './wallet-methods';

export interface OwnCertificate {
  certificate: CertificateSummary;
  network: Network;
}

/**
 * Opens the dialogs in which an owner gives out a link to their certificate, by the `dialogs` of the page that shows it.
 * Each call resolves when its dialog is closed.
 */
@Injectable({ providedIn: 'root' })
export class CertificateLinkDialogs {
  private readonly eventLogger = inject(EventLoggerService);
  private readonly events = inject(Events);
  private readonly givenLinks = inject(GivenLinks);
  private readonly session = inject(SessionService);
  private readonly sharing = inject(SharingService);
  private readonly zerlin = inject(ZerlinService);

  constructor() {
    // Forget the codes of a wallet that another one has replaced.
    this.zerlin.$address.pipe(distinctUntilChanged(), skip(1)).subscribe(() => this.givenLinks.clear());
  }

  /** Ask for the PIN first: whoever holds the phone could prove that the product is theirs. */
  readonly showProofModal = singleFlight(async (own: OwnCertificate, dialogs: Dialogs): Promise<void> => {
    const inputs = {
      ...this.commonInputs(own),
      createCertificateProofLink: this.linkCreation('proof', own),
    };
    const { ProductInfoCertComponent } = await loadModals();
    await dialogs.modal(ProductInfoCertComponent, { ...this.options(own), inputs });
  });

  /** Ask for the PIN first: the code gives the product away. */
  readonly showTransferModal = singleFlight(async (own: OwnCertificate, dialogs: Dialogs): Promise<void> => {
    const inputs = {
      ...this.commonInputs(own),
      network: own.network,
      createCertificateRequestOwnershipLink: this.linkCreation('transfer', own),
    };
    const { TransferCertComponent } = await loadModals();
    await dialogs.modal(TransferCertComponent, { ...this.options(own), inputs });
  });

  /** Emits when the dialogs about the owner's certificate that open now must close. */
  $outdated({ certificate, network }: OwnCertificate): Observable<unknown> {
    // The links of a former owner are no longer valid.
    const hasLeft = transfersOut(this.events, { network, certificateId: certificate.certificateId });
    // Whoever picks up a locked phone must not find a code that gives the product away.
    const openedAt = Date.now();
    return merge(hasLeft, this.session.$resumedLocked.pipe(filter((since) => openedAt >= since)));
  }

  /**
   * Returns a function that gives the last link again for a while, then a new one. It also opens the wallet: the dialog
   * is shown before that is done, and tells of a failure.
   */
  linkCreation(type: GivenLinkType, { certificate, network }: OwnCertificate): () => Promise<CertificateLink> {
    const create = type === 'proof' ? createCertificateProofLink : createCertificateRequestOwnershipLink;
    return async () => {
      const wallet = await this.zerlin.waitForWallet(network);
      return this.givenLinks.showOrCreate(type, wallet, certificate.certificateId, create(wallet, certificate));
    };
  }

  /** Opens the share sheet. `subject` and `message` are translation keys. */
  readonly shareLink = (subject: string, message: string, link: string): void => {
    this.givenLinks.markAsSent(link);
    this.sharing.shareLink(subject, message, link);
  };

  private options(own: OwnCertificate) {
    // Resolves early, so that the next certificate's dialog can open while this one fades out.
    const doubt = () => doubtOf(authenticityOf(own.certificate));
    return { cssClass: 'middle auto-height', closeOn: this.$outdated(own), resolveEarly: true, doubt };
  }

  private commonInputs({ certificate }: OwnCertificate) {
    return {
      certificate,
      certificateId: certificate.certificateId,
      logScreen: this.eventLogger.logScreen,
      shareLink: this.shareLink,
    };
  }
}
