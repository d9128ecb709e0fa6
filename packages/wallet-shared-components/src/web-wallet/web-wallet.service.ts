import { DOCUMENT, Injectable, Injector, inject, signal, type Type } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { TranslateService } from '@ngx-translate/core';
import type { CertificateLink, CertificateSummary, ZerlinTokenId, ZerlinWallet } from '@zerlin/zerlinjs';
import { isOwnerOnChain } from '@zerlin/zerlinjs/owner';
import { UnreachableError, isUnconfirmed } from '@zerlin/zerlinjs/unreachable';
import { Subject } from 'rxjs';
import { AuthorDoubt } from '../common/author-doubt';
import { injectLazily } from '../common/inject-lazily';
import type { InputsOf } from '../common/inputs-of';
import { authenticityOf, doubtOf } from '../display/authenticity';
import { brandDisplayMapper } from '../display/brand';
import { certificateDisplayMapper } from '../display/certificate-mappers';
import type { TransparencyItem } from '../display/entries';
import { answerIn, type Answer } from '../display/event-display';
import { shownIssuer } from '../display/shown-issuer';
import { ProductCertVerifiedComponent } from '../modals/authenticity/product-cert-verified.component';
import type { EventAnswer } from '../modals/history/events-list.component';
import { ProductInfoHistoryComponent } from '../modals/history/product-info-history.component';
import { GivenLinks, type GivenLinkType } from '../modals/ownership-link/given-links';
import { ProductInfoCertComponent } from '../modals/ownership-link/product-info-cert.component';
import { TransferCertComponent } from '../modals/ownership-link/transfer-cert.component';
import { ProductInfoTransparencyItemsComponent } from '../modals/transparency/product-info-transparency-items.component';
import { TransparencyItemModalComponent } from '../modals/transparency/transparency-item-modal.component';
import { CertificateCardModalComponent } from '../modals/web-wallet/certificate-card-modal.component';
import {
  RequestOwnershipFailModalComponent,
  RequestOwnershipSuccessModalComponent,
} from '../modals/web-wallet/request-ownership-modals.component';
import { UnavailableActionModalComponent } from '../modals/web-wallet/unavailable-action-modal.component';
import { isAbsolute, isScriptAddress } from '../pipes/script-address';
import { untilConfirmed } from '../services/confirmation-timeout';
import { LoaderService } from '../services/loader.service';
import { StyleService, type StyleConfig } from '../services/style.service';
import { ToasterService } from '../services/toaster.service';
import { copyText } from './copy-text';
import { addModalStyle } from './modal-style';

interface Transaction {
  name: string;
  send: (wallet: ZerlinWallet) => Promise<unknown>;
  /** Asks the chain after a failure whether the transaction has gone through all the same. */
  isDone: (wallet: ZerlinWallet) => Promise<boolean>;
}

/** A web page has no analytics of the app's kind. */
const logScreen = (): void => undefined;

const fitted = 'auto-height middle light-round';
/** For a modal that draws its own background. */
const frameless = 'zerlin-modal zerlin-modal-transparent-bg';

/**
 * What a web page outside the app can do with the one certificate that it shows. The page provides an instance of its
 * own and sets the fields. It places `lib-wallet-action-buttons`, and `app-loader` for the loader and the toasts. Its
 * modals stay empty unless it has `provideIonicAngular({ useSetInputAPI: true })`.
 */
@Injectable()
export class WebWalletService {
  private readonly document = inject(DOCUMENT);
  private readonly links = inject(GivenLinks);
  private readonly loader = inject(LoaderService);
  private readonly toaster = inject(ToasterService);
  private readonly modals = injectLazily(
    () => import('@ionic/angular/modal-controller').then((m) => m.ModalController),
    Promise.resolve(),
  );
  private readonly toasts = injectLazily(
    () => import('@ionic/angular/toast-controller').then((m) => m.ToastController),
    Promise.resolve(),
  );
  private readonly translate = inject(TranslateService);

  private readonly certificate = signal<CertificateSummary | undefined>(undefined);
  /** The modals that are on their way up: a second tap must not open another one. */
  private readonly opening = new Set<Type<unknown>>();
  /** The transactions that the chain has not confirmed yet, by wallet and name. */
  private readonly running = new Map<string, Promise<unknown>>();
  /** The owner's answers that the chain has confirmed, by event. */
  private readonly answers = signal<ReadonlyMap<ZerlinTokenId, Answer>>(new Map());
  private isRequesting = false;
  /** For the modals, which say if the certificate is not known to be genuine. */
  private readonly injector = Injector.create({
    providers: [{ provide: AuthorDoubt, useValue: () => doubtOf(authenticityOf(this.certificate())) }],
  });

  wallet?: ZerlinWallet;
  /** From the certificate's link. With it, the visitor can claim the certificate. */
  passphrase?: string;
  /** Whether the visitor may do what is the owner's to do. */
  showModal = true;
  /** What the buttons do that a visitor gets in place of an owner's action. */
  connectToWalletCallback?: () => unknown;
  goToWalletCallback?: () => unknown;
  styleConfig?: StyleConfig;

  /** For the page's own use: true from the start of an ownership request until its result is shown. */
  readonly loading = new Subject<boolean>();

  get certSummary(): CertificateSummary | undefined {
    return this.certificate();
  }
  set certSummary(certificate: CertificateSummary | undefined) {
    this.certificate.set(certificate);
  }

  constructor() {
    inject(StyleService)
      .customStyle.pipe(takeUntilDestroyed())
      .subscribe((style) => {
        this.styleConfig = style;
        this.initModalGlobalStyle(style);
      });
  }

  initModalGlobalStyle({ fontFamily }: StyleConfig): void {
    addModalStyle(this.document, fontFamily);
  }

  openAuthenticityModal(): Promise<void> {
    const inputs = (certificate: CertificateSummary) => ({ ...subjectOf(certificate), logScreen });
    return this.open(ProductCertVerifiedComponent, inputs, frameless);
  }

  openHistoryModal(): Promise<void> {
    return this.open(ProductInfoHistoryComponent, (certificate) => ({
      certificateId: certificate.certificateId,
      certificateDisplay: certificateDisplayMapper(certificate),
      address: this.wallet?.address,
      identityBase: certificate.issuer?.identity,
      events: certificate.events,
      brandLogoHeader: brandDisplayMapper(shownIssuer(certificate)).brandlogo,
      confirmedAnswer: (eventId) => this.answers().get(eventId),
      onAcceptEvent: this.acceptEvent,
      onDeclineEvent: this.declineEvent,
      logScreen,
    }));
  }

  openTransparencyItemsModal(): Promise<void> {
    const onTransparencyItemClick = this.openTransparencyItemModal;
    return this.open(
      ProductInfoTransparencyItemsComponent,
      (certificate) => ({ certificate, onTransparencyItemClick }),
      fitted,
    );
  }

  readonly openTransparencyItemModal = (transparencyItem: TransparencyItem): Promise<void> =>
    this.open(TransparencyItemModalComponent, () => ({ transparencyItem, openBrowser: this.openBrowser }), fitted);

  openMyPassport(): Promise<void> {
    const proofLinkModal = () => this.openSharePassportModal();
    return this.openForOwner(
      CertificateCardModalComponent,
      (certificateSummary) => ({ certificateSummary, proofLinkModal }),
      frameless,
    );
  }

  openSharePassportModal(): Promise<void> {
    const { createCertificateProofLink, shareLink } = this;
    return this.openForOwner(ProductInfoCertComponent, (certificate) => ({
      ...subjectOf(certificate),
      createCertificateProofLink,
      shareLink,
      logScreen,
    }));
  }

  openTransferPassportModal(): Promise<void> {
    const { createCertificateRequestOwnershipLink, shareLink } = this;
    return this.openForOwner(TransferCertComponent, (certificate) => ({
      ...subjectOf(certificate),
      network: this.wallet?.configuration.networkName,
      createCertificateRequestOwnershipLink,
      shareLink,
      logScreen,
    }));
  }

  openActionUnavailableModal(): Promise<void> {
    console.error('unauthorized action ! you are not the owner of this certificate.');
    return this.open(UnavailableActionModalComponent, () => ({
      connectToWalletClicked: this.connectToWalletCallback,
      goToWalletClicked: this.goToWalletCallback,
    }));
  }

  requestOwnershipSuccessModal(): Promise<void> {
    return this.open(RequestOwnershipSuccessModalComponent);
  }

  requestOwnershipFailedModal(): Promise<void> {
    return this.open(RequestOwnershipFailModalComponent);
  }

  /** Resolves with whether the chain has confirmed the answer, as does `declineEvent`. */
  readonly acceptEvent = ([eventId]: EventAnswer): Promise<boolean> => this.answer('accept', eventId);

  readonly declineEvent = ([eventId]: EventAnswer): Promise<boolean> => this.answer('refuse', eventId);

  /** Gives the last link again for a while, then a new one. So does `createCertificateRequestOwnershipLink`. */
  readonly createCertificateProofLink = (): Promise<CertificateLink> =>
    this.showOrCreate('proof', ({ methods }, id) => methods.createCertificateProofLink(id));

  readonly createCertificateRequestOwnershipLink = (): Promise<CertificateLink> =>
    this.showOrCreate('transfer', ({ methods }, id) => methods.createCertificateRequestOwnershipLink(id));

  /** Copies the link. A web page has no share sheet that would take the two texts, and may have no `app-loader`. */
  readonly shareLink = async (_subject: string, _message: string, url: string): Promise<void> => {
    this.links.markAsSent(url);
    const isCopied = await copyText(url);
    const toasts = await this.toasts();
    const toast = await toasts.create({
      message: this.translate.instant(isCopied ? 'walletActionButtons.linkCopied' : 'Error.GenericMessage') as string,
      color: isCopied ? undefined : 'danger',
      cssClass: 'zerlin-wallet-font',
      duration: 2000,
    });
    await toast.present();
  };

  /** Brands write these addresses. The page that opens can't reach this one, whose address may hold a passphrase. */
  readonly openBrowser = (url: string): void => {
    if (isScriptAddress(url) || !isAbsolute(url)) {
      this.tellFailure('A script address, or one without a scheme, was not opened');
      return;
    }
    try {
      window.open(url, '_blank', 'noopener');
    } catch (error) {
      this.tellFailure(error); // the address is mistyped
    }
  };

  /** Claims the certificate for the wallet, and shows whether the chain has confirmed it. */
  async requestOwnership(): Promise<void> {
    const { certSummary: certificate, passphrase } = this;
    const isPossible = certificate?.owner?.isOwner === false && certificate.isRequestable && passphrase;
    if (!isPossible || this.isRequesting) return;
    this.isRequesting = true;
    this.loading.next(true);
    const { certificateId } = certificate;
    const claim: Transaction = {
      name: `claim ${certificateId}`,
      send: ({ methods }) => methods.requestCertificateOwnership(certificateId, passphrase),
      isDone: (wallet) => isOwnerOnChain(wallet, certificateId),
    };
    try {
      await this.confirm(claim);
      await this.requestOwnershipSuccessModal();
    } catch (error) {
      console.warn('The certificate was not claimed', error);
      if (isUnconfirmed(error)) this.toaster.alert({ message: 'CertificateInfos.claimUnconfirmed' });
      else await this.requestOwnershipFailedModal();
    }
    this.isRequesting = false;
    this.loading.next(false);
  }

  private async showOrCreate(
    type: GivenLinkType,
    create: (wallet: ZerlinWallet, certificateId: ZerlinTokenId) => Promise<CertificateLink>,
  ): Promise<CertificateLink> {
    const [wallet, { certificateId }] = [this.wallet!, this.certSummary!];
    return this.links.showOrCreate(type, wallet, certificateId, () => create(wallet, certificateId));
  }

  private async answer(answer: Answer, eventId: ZerlinTokenId): Promise<boolean> {
    const { certificateId } = this.certSummary!;
    const keep = (confirmed: Answer) => this.answers.update((answers) => new Map(answers).set(eventId, confirmed));
    const transaction: Transaction = {
      name: `${answer} ${eventId}`,
      send: async ({ methods }) => {
        await (answer === 'accept' ? methods.acceptZerlinEvent : methods.refuseZerlinEvent)(eventId);
        keep(answer);
      },
      isDone: async ({ methods }) => {
        const query = { events: true, zerlinEvents: true };
        const { events } = await methods.getCertificate(certificateId, this.passphrase, query);
        const confirmed = events && answerIn(events, eventId);
        if (confirmed) keep(confirmed);
        return confirmed === answer;
      },
    };
    try {
      await this.confirm(transaction);
      return true;
    } catch (error) {
      if (isUnconfirmed(error)) this.toaster.alert({ message: 'CertificateEvents.unconfirmed' });
      else this.tellFailure(error);
      return false;
    }
  }

  /**
   * Shows the loader until the chain has confirmed the transaction. An `UnconfirmedError` means that it may still succeed:
   * another try then waits for it again, and sends no second one.
   */
  private confirm({ name, send, isDone }: Transaction): Promise<void> {
    const wallet = this.wallet!;
    const key = `${wallet.address} ${name}`;
    const transaction = this.running.get(key) ?? send(wallet).finally(() => this.running.delete(key));
    this.running.set(key, transaction);
    const settle = async () => {
      try {
        await untilConfirmed(transaction);
      } catch (error) {
        if (!(await isDone(wallet).catch(() => false))) throw error;
      }
    };
    return this.loader.during(settle, { fromBlockchain: true });
  }

  private openForOwner: typeof this.open = (...modal) =>
    this.showModal ? this.open(...modal) : this.openActionUnavailableModal();

  /** Resolves once the modal is shown. Does nothing before the page has set the certificate. */
  private async open<C>(
    component: Type<C>,
    inputs?: (certificate: CertificateSummary) => InputsOf<NoInfer<C>>,
    cssClass = 'zerlin-modal',
  ): Promise<void> {
    const certificate = this.certSummary;
    if (!certificate || this.opening.has(component)) return;
    this.opening.add(component);
    try {
      const modals = await this.modals();
      const options = { component, componentProps: inputs?.(certificate), cssClass, injector: this.injector };
      const modal = await modals.create(options);
      await modal.present();
    } catch (error) {
      this.tellFailure(error);
    } finally {
      this.opening.delete(component);
    }
  }

  private tellFailure(reason: unknown): void {
    console.warn('The web wallet failed', reason);
    this.toaster.toastMessage(reason instanceof UnreachableError ? 'Generic.checkConnection' : 'Error.GenericMessage');
  }
}

const subjectOf = (certificate: CertificateSummary) => ({ certificate, certificateId: certificate.certificateId });
