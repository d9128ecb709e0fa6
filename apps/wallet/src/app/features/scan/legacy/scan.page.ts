import { Component, computed, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { FeatureFlipService } from '../../../core/platform/feature-flip.service';
import { DemoPassportService } from '../../incoming-links/demo-passport.service';
import { CameraFailureComponent } from '../camera-failure/camera-failure.component';
import { CodeScanPage } from '../code-scan-page';
import { nothingOnTag } from '../scan.service';
import { ScannerService } from '../scanner.service';

const overlays = { qrcode: '/assets/imgs/overlay/qrcode.png', ocr: '/assets/imgs/overlay/watch.png' };

/** The scan tab in its older look, above the tab bar. It can also read the serial number of a watch. */
@Component({
  selector: 'app-scan',
  imports: [CameraFailureComponent, TranslatePipe],
  providers: [ScannerService],
  templateUrl: './scan.page.html',
  styleUrl: './scan.page.scss',
})
export class ScanPage extends CodeScanPage {
  private readonly demo = inject(DemoPassportService);
  private readonly flips = inject(FeatureFlipService);

  protected readonly pageUrl = '/tab/scan';
  protected readonly screenName = 'scan';
  protected readonly scanType = signal<'qrcode' | 'ocr'>('qrcode');
  protected readonly overlayImg = computed(() => overlays[this.scanType()]);
  protected readonly showDemoPassport = toSignal(this.flips.$isFeatureFlip('demoPassport'));
  protected readonly canReadWatches = toSignal(this.flips.$isFeatureFlip('OCR'));

  protected override activateQrScan(): void {
    this.scanType.set('qrcode');
    super.activateQrScan();
  }

  protected onTagRead(problem?: string): void {
    // Android also reads the tags that only come near it, such as that of a bank card.
    if (problem === nothingOnTag && this.isIosNFCEnabled()) this.toaster.toastMessage(nothingOnTag);
  }

  protected activateOCRScan(): void {
    if (this.scanType() === 'ocr') return;
    this.scanType.set('ocr');
    this.scannedText.scanAgain(); // also a watch that was read before
    this.scanner.enableOcrScanner(this.video().nativeElement);
  }

  protected override async handleFrame(text: string | undefined): Promise<void> {
    const isWatch = this.scanType() === 'ocr';
    await super.handleFrame(text);
    // The search for a serial number ends with the first link. If that has not opened a page, codes are read again.
    const isOnPage = this.scanner.status() !== 'off';
    if (text && isWatch && isOnPage) this.activateQrScan();
  }

  protected requestDemoPassport(): void {
    this.eventLogger.logEvent('getDemoPassport');
    void this.demo.getDemoPassport();
  }
}
