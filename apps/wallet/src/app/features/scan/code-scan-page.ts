import { DestroyRef, Directive, inject, signal, viewChild, type ElementRef, type OnInit } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { singleFlight } from '../../core/helpers/single-flight';
import { WhatPlatformService } from '../../core/platform/what-platform.service';
import { EventLoggerService } from '../../core/reporting/event-logger.service';
import { ScanService } from './scan.service';
import { ScannedTextService } from './scanned-text.service';
import { ScannerService } from './scanner.service';

/** What both looks of the page that reads codes and tags have in common. Each provides its own `ScannerService`. */
@Directive()
export abstract class CodeScanPage implements OnInit {
  private readonly destroyRef = inject(DestroyRef);
  private readonly platform = inject(WhatPlatformService);
  private readonly scan = inject(ScanService);
  protected readonly toaster = inject(ToasterService);
  protected readonly eventLogger = inject(EventLoggerService);
  protected readonly scannedText = inject(ScannedTextService);
  protected readonly scanner = inject(ScannerService);

  protected readonly isIosNFCEnabled = signal(false);
  protected readonly video = viewChild.required<ElementRef<HTMLVideoElement>>('video');

  protected abstract readonly pageUrl: string;
  /** The page's name in analytics. */
  protected abstract readonly screenName: string;

  ngOnInit(): void {
    this.scanner
      .runOnPage(this.pageUrl, () => this.activateQr())
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe((text) => void this.handleFrame(text));
    this.scan.$tagRead.pipe(takeUntilDestroyed(this.destroyRef)).subscribe((problem) => this.onTagRead(problem));
  }

  protected activateQrScan(): void {
    this.scanner.enableQrScanner(this.video().nativeElement);
  }

  /** Gets what `ScanService.$tagRead` emits. */
  protected abstract onTagRead(problem?: string): void;

  /** Opens the iPhone's reading sheet. Resolves with whether it has opened. */
  protected readonly scanNFC = singleFlight(async () => {
    try {
      await this.scan.scanNFC();
      return true;
    } catch (error) {
      console.warn('The NFC reader did not start', error);
      this.toaster.toastMessage('Error.GenericMessage');
      return false;
    }
  });

  protected handleFrame(text: string | undefined): Promise<void> {
    return this.scannedText.handleFrame(text);
  }

  private activateQr(): void {
    this.eventLogger.logScreen(this.screenName);
    if (this.platform.isIOS()) void this.scan.isNFCEnabled().then((isOn) => this.isIosNFCEnabled.set(isOn));
    this.activateQrScan();
  }
}
