import { Component, DestroyRef, inject, signal, viewChild, type ElementRef, type OnInit } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { addIcons } from 'ionicons';
import { close } from 'ionicons/icons';
import { EMPTY, distinctUntilChanged, finalize, switchMap, type Observable } from 'rxjs';
import { singleFlight } from '../../../core/helpers/single-flight';
import { NavigationService } from '../../../core/platform/navigation.service';
import { TabsService } from '../../../core/platform/tabs.service';
import { WhatPlatformService } from '../../../core/platform/what-platform.service';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { ScanService } from '../scan.service';
import { ScannedTextService } from '../scanned-text.service';
import { ScannerService } from '../scanner.service';
import { NfcComponent } from './nfc.component';
import { ScannerComponent } from './scanner.component';

const pageUrl = '/tab/scan-full-page';

/** The scan tab: the camera's picture on the whole screen and, on an iPhone, the way to the NFC reader. */
@Component({
  selector: 'app-scan-v2',
  imports: [IonIcon, NfcComponent, ScannerComponent, TranslatePipe],
  providers: [ScannerService],
  templateUrl: './scan-v2.page.html',
  styleUrl: './scan-v2.page.scss',
})
export class ScanV2Page implements OnInit {
  private readonly destroyRef = inject(DestroyRef);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly navigation = inject(NavigationService);
  private readonly platform = inject(WhatPlatformService);
  private readonly router = inject(Router);
  private readonly scan = inject(ScanService);
  private readonly scannedText = inject(ScannedTextService);
  private readonly tabs = inject(TabsService);
  private readonly toaster = inject(ToasterService);
  protected readonly scanner = inject(ScannerService);

  protected readonly selectedMode = signal<'QR_CODE' | 'NFC'>('QR_CODE');
  protected readonly isIosNFCEnabled = signal(false);

  private readonly video = viewChild.required<ElementRef<HTMLVideoElement>>('video');

  constructor() {
    addIcons({ close });
  }

  ngOnInit(): void {
    // The camera follows the URL: Ionic calls no leave hook on a tab's page when a page outside the tabs covers it.
    this.navigation.currentRoute
      .pipe(
        distinctUntilChanged(),
        switchMap((url) => {
          // A link may have added a query, and only the exact URL scans.
          if (url.startsWith(`${pageUrl}?`)) void this.router.navigateByUrl(pageUrl, { replaceUrl: true });
          return url === pageUrl ? this.activateQr() : EMPTY;
        }),
        takeUntilDestroyed(this.destroyRef),
      )
      .subscribe((text) => void this.scannedText.handleFrame(text));
  }

  protected activateQrScan(): void {
    this.selectedMode.set('QR_CODE');
    this.scanner.enableQrScanner(this.video().nativeElement);
  }

  protected readonly scanNFC = singleFlight(async () => {
    try {
      await this.scan.scanNFC();
      this.selectedMode.set('NFC');
      await this.scanner.disableLight(); // this mode has no switch for it
    } catch (error) {
      console.warn('The NFC reader did not start', error);
      this.toaster.toastMessage('Error.GenericMessage');
    }
  });

  protected navigationBack(): void {
    this.tabs.setHidden(false);
    this.navigation.back();
  }

  /** Starts the camera, which stops when the returned stream is unsubscribed. */
  private activateQr(): Observable<string | undefined> {
    this.eventLogger.logScreen('scanFullScreen');
    if (this.platform.isIOS()) void this.scan.isNFCEnabled().then((isOn) => this.isIosNFCEnabled.set(isOn));
    this.activateQrScan();
    return this.scanner.$scanEvents.pipe(finalize(() => this.scanner.disableQrScanner()));
  }
}
