import { Component, afterRenderEffect, computed, input, viewChild, type ElementRef, type OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import type { CertificateSummary, ZerlinTokenId } from '@zerlin/zerlinjs';
import { AuthorDoubtComponent } from '../../common/author-doubt.component';
import { CustomThemeWrapperComponent } from '../../common/custom-theme-wrapper.component';
import { DialogRef } from '../../common/dialog-ref';
import type { CertificateDisplay } from '../../display/certificate-display';
import { certificateDisplayMapper } from '../../display/certificate-mappers';
import { firstOfType } from '../../display/entries';
import { claimedText } from '../../display/claimed-text';
import { productNameOf } from '../../display/product-name';
import { SafeHtmlPipe } from '../../pipes/pipes';
import type { LogScreen } from '../log-screen';
import { animateRays } from './rays';

/** Congratulates the user on a claim that has just succeeded. */
@Component({
  imports: [AuthorDoubtComponent, CustomThemeWrapperComponent, IonButton, SafeHtmlPipe, TranslatePipe],
  template: `
    <lib-custom-theme-wrapper>
      <lib-author-doubt />
      <canvas #canvas id="myCanvas" width="500" height="300" aria-hidden="true"></canvas>
      <h2>{{ 'CertificateInfos.claimCongrat.congratulation' | translate }}</h2>
      <p [innerHTML]="description() | translate | safeHtml"></p>
      @if (productName(); as name) {
        <p class="product">{{ name }}</p>
      }
      @if (serialNumber(); as number) {
        <p class="serial-number">
          {{ 'CertificateInfos.claimCongrat.serialNumberLabel' | translate }} <span>{{ number }}</span>
        </p>
      }
      <footer>
        <ion-button expand="block" color="primary" (click)="close()">
          {{ buttonKey() || 'CertificateInfos.claimCongrat.buttonLabel' | translate }}
        </ion-button>
      </footer>
    </lib-custom-theme-wrapper>
  `,
  styleUrl: './congrat-on-claim-modal.component.scss',
})
export class CongratOnClaimModalComponent implements OnInit {
  readonly certificateId = input<ZerlinTokenId>();
  readonly certificate = input<CertificateSummary>();
  /** Shown in place of `certificate`. */
  readonly certificateDisplay = input<CertificateDisplay>();
  readonly descriptionKey = input<string | null>();
  readonly buttonKey = input<string | null>();
  readonly logScreen = input.required<LogScreen>();
  readonly logEvent = input.required<(name: string) => unknown>();

  readonly dialog = new DialogRef();

  private readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');

  protected readonly display = computed(
    () => this.certificateDisplay() ?? certificateDisplayMapper(this.certificate()),
  );
  protected readonly description = computed(
    () => this.descriptionKey() || claimedText(this.display()?.isCertificateValid === true),
  );
  protected readonly productName = computed(() => {
    const certificateId = this.certificateId() ?? this.certificate()?.certificateId ?? '';
    return this.display() && productNameOf(this.display()!.name, certificateId);
  });
  protected readonly serialNumber = computed(
    () => firstOfType(this.display()?.serialNumber ?? [], ['serialnumber'])?.value,
  );

  constructor() {
    afterRenderEffect((onCleanup) => onCleanup(animateRays(this.canvas().nativeElement)));
  }

  ngOnInit(): void {
    this.logScreen()('CongratOnClaimModal');
  }

  protected async close(): Promise<void> {
    this.logEvent()('CongratOnClaimModal_close');
    await this.dialog.close();
  }
}
