import { Component, input, signal, type OnDestroy, type OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import type { CertificateLink } from '@zerlin/zerlinjs';
import type { Subscription } from 'rxjs';
import { LoadingSpinnerComponent } from '../../common/loading-spinner.component';
import { QrCodeComponent } from '../../passport/qr-code.component';
import { confirmationTimer } from '../../services/confirmation-timeout';

/** Gets a link and draws its QR code. If that fails or takes long it says so, and offers another try. */
@Component({
  selector: 'lib-link-code',
  imports: [IonButton, LoadingSpinnerComponent, QrCodeComponent, TranslatePipe],
  template: `
    <div class="frame" [class.ready]="qrCodeLink()" [hidden]="failure() && !qrCodeLink()">
      @if (qrCodeLink(); as link) {
        <angular-qr-code [link]="link" />
      } @else {
        <lib-loading-spinner loading [fullScreen]="false" background="transparent" />
      }
    </div>
    <div aria-live="polite">
      @if (!qrCodeLink()) {
        @if (failure(); as text) {
          <p>{{ text | translate }}</p>
          <ion-button fill="outline" color="dark" (click)="create()">{{ 'Generic.tryAgain' | translate }}</ion-button>
        } @else {
          <p>{{ 'Loader.fromBlockchain' | translate }}</p>
        }
      } @else {
        <!-- A kept link can be there while the dialog opens, whose name would then cut off the announcement. -->
        @defer (on timer(1s)) {
          <span class="unseen">{{ 'Scan.scanQrCode' | translate }}</span>
        }
      }
    </div>
  `,
  styleUrl: './link-code.component.scss',
})
export class LinkCodeComponent implements OnInit, OnDestroy {
  /** Sends a transaction, unless an earlier link is still good. */
  readonly createLink = input.required<() => Promise<CertificateLink>>();

  private readonly createdLink = signal<string | undefined>(undefined);
  private creation?: Promise<void>;
  private timer?: Subscription;

  /** Undefined until the chain has confirmed the link. */
  readonly qrCodeLink = this.createdLink.asReadonly();
  protected readonly failure = signal<string | undefined>(undefined);

  ngOnInit(): void {
    this.create();
  }

  ngOnDestroy(): void {
    this.timer?.unsubscribe();
  }

  /** After a timeout the transaction can still succeed, so another try waits for it again and sends no second one. */
  protected create(): void {
    this.failure.set(undefined);
    this.timer?.unsubscribe();
    this.timer = confirmationTimer().subscribe(() => this.failure.set('TransferCertificate.codeUnconfirmed'));
    this.creation ??= this.sendAndShow().finally(() => {
      this.creation = undefined;
      this.timer?.unsubscribe();
    });
  }

  private async sendAndShow(): Promise<void> {
    try {
      const { link } = await this.createLink()();
      this.createdLink.set(link);
    } catch (error) {
      console.warn('The link was not created', error);
      this.failure.set('TransferCertificate.codeNotCreated');
    }
  }
}
