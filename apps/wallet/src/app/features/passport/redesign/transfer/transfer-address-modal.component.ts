import {
  Component,
  afterRenderEffect,
  computed,
  effect,
  inject,
  input,
  signal,
  viewChild,
  type ElementRef,
} from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import type { CertificateSummary, SendResult, ZerlinWallet } from '@zerlin/zerlinjs';
import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import { isUnconfirmed } from '@zerlin/zerlinjs/unreachable';
import { ColonPipe, FadeInDirective, LoadingSpinnerComponent } from '@zerlinprivate/wallet-shared-components/tiles';
import { DialogRef, Events, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { map, switchMap, type Observable } from 'rxjs';
import { chains } from '../../../../../config/chain-types';
import { environment } from '../../../../../environments/environment';
import { singleFlight } from '../../../../core/helpers/single-flight';
import { parseTypedAddress } from '../../../../core/helpers/typed-address';
import { BrowserService } from '../../../../core/platform/browser.service';
import { messageOfFailure } from '../../../../core/platform/failures';
import { EventLoggerService } from '../../../../core/reporting/event-logger.service';
import { focusUnlessTaken } from '../../../../core/ui/focus-unless-taken';
import { blackButton } from '../../../../core/ui/kit/black-button';
import { ButtonComponent } from '../../../../core/ui/kit/button.component';
import { SheetComponent, type SheetHeader } from '../../../../core/ui/kit/sheet/sheet.component';
import { confirmTransfer } from '../../../certificates/sending/confirm-transfer';
import { announceTransferOut } from '../../../certificates/news/transfers-out';
import { transferCertificate } from '../../transfer/wallet-methods';

const polygonscan = environment.connectedApps.explorers[137];

/** Transfers the certificate to an address: asks for it, has it confirmed, and shows the result. */
@Component({
  selector: 'app-transfer-address-modal',
  imports: [ButtonComponent, ColonPipe, FadeInDirective, LoadingSpinnerComponent, SheetComponent, TranslatePipe],
  templateUrl: './transfer-address-modal.component.html',
  styleUrl: './transfer.scss',
})
export class TransferAddressModalComponent {
  readonly header = input<SheetHeader>();
  /** On the certificate's network. */
  readonly wallet = input.required<ZerlinWallet>();
  readonly certificate = input.required<CertificateSummary>();
  /** The product, for the result. */
  readonly item = input.required<{ url?: string; legend?: string }>();
  /** Closes the sheet, but only after the result of a transfer that is under way. */
  readonly $outdated = input.required<Observable<unknown>>();

  readonly dialog = new DialogRef();

  private readonly browser = inject(BrowserService);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly events = inject(Events);
  private readonly toaster = inject(ToasterService);
  private readonly translate = inject(TranslateService);

  protected readonly appName = environment.appDisplayName;
  protected readonly step = signal<'input' | 'confirm' | 'transfer'>('input');
  protected readonly displayLoader = signal(false);
  protected readonly isDone = computed(() => this.step() === 'transfer' && !this.displayLoader());

  /** As typed. */
  protected readonly address = signal('');
  private readonly typedAddress = computed(() => parseTypedAddress(this.address()));
  private readonly isOwn = computed(() => isSameAddress(this.typedAddress(), this.wallet().address));
  protected readonly recipient = computed(() => (this.isOwn() ? undefined : this.typedAddress()));
  protected readonly addressError = computed(() => {
    if (!this.address() || this.recipient()) return undefined;
    return this.isOwn() ? 'TransferCertificate.ownAddress' : 'TransferCertificate.addressError';
  });

  private readonly result = signal<SendResult | undefined>(undefined);
  protected readonly transactionPage = computed(() => {
    const result = this.result();
    if (!result || !chains[this.wallet().configuration.networkName].isOnPolygonscan) return undefined;
    return `${polygonscan}/tx/${result.receipt.transactionHash}`;
  });

  protected readonly shownHeader = computed(() =>
    this.isDone()
      ? { ...this.header(), title: this.text('CertificateInfos.claimCongrat.congratulation') }
      : this.header(),
  );
  protected readonly nextButton = computed(() =>
    blackButton(this.text('TransferCertificate.next'), { disabled: !this.recipient() }),
  );
  protected readonly confirmButton = blackButton(this.text('TransferCertificate.confirm'));
  protected readonly backButton = blackButton(this.text('TransferCertificate.back'));
  protected readonly viewTxButton = blackButton(this.text('TransferCertificate.viewTx'));
  protected readonly backToHomeButton = blackButton(this.text('TransferCertificate.backToHome'));

  private readonly told = viewChild<ElementRef<HTMLElement>>('told');

  constructor() {
    const $outdated = toObservable(this.$outdated).pipe(switchMap((outdated) => outdated));
    const isOutdated = toSignal($outdated.pipe(map(() => true)));
    effect(() => {
      if (isOutdated() && this.step() !== 'transfer') void this.dialog.close();
    });
    // Each step begins at its top. The button that led to it is gone, and the focus with it.
    let toldBefore = false;
    afterRenderEffect(() => {
      const told = this.told()?.nativeElement;
      if (told && toldBefore) {
        focusUnlessTaken(told);
        told.closest('app-modal-scrollable-content')!.scrollTop = 0;
      }
      toldBefore = true;
    });
  }

  protected switchStepToConfirm(): void {
    if (!this.recipient()) return;
    this.log('TransferToAnyAddressRecap');
    this.step.set('confirm');
  }

  protected readonly onTransfer = singleFlight(async (): Promise<void> => {
    this.step.set('transfer');
    this.displayLoader.set(true);
    const [wallet, certificate, recipient] = [this.wallet(), this.certificate(), this.recipient()!];
    const send = transferCertificate(wallet, certificate, recipient);
    const transfer = () => confirmTransfer(wallet, certificate.certificateId, recipient, send);
    try {
      this.result.set(await this.dialog.during(transfer));
    } catch (error) {
      console.warn('The certificate was not transferred', error);
      const message = isUnconfirmed(error) ? 'ZerlinAction.TransferUnconfirmed' : messageOfFailure(error);
      this.toaster.alert({ message });
      this.step.set('confirm');
      return;
    } finally {
      this.displayLoader.set(false);
    }
    this.log('TransferToAnyAddressConfirmation');
    // The passport gives way to the collection, over which the result stays until the user has read it.
    const { certificateId } = certificate;
    announceTransferOut(this.events, { network: wallet.configuration.networkName, certificateId });
  });

  protected async onOpenTx(page: string): Promise<void> {
    this.eventLogger.logEvent('ClickedOnViewTxDetails', { txHash: this.result()?.receipt.transactionHash });
    await this.browser.openBrowser(page).catch(() => this.toaster.toastMessage('Error.GenericMessage'));
  }

  private log(event: string): void {
    const { certificateId, issuer } = this.certificate();
    this.eventLogger.logEvent(event, {
      certificateId,
      issuer: issuer?.identity.address,
      network: this.wallet().configuration.networkName,
      recipientAddress: this.address(),
    });
  }

  private text(key: string): string {
    return this.translate.instant(key) as string;
  }
}
