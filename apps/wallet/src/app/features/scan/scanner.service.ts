import { Injectable, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { Platform } from '@ionic/angular/platform';
import {
  EMPTY,
  Subject,
  distinctUntilChanged,
  filter,
  finalize,
  map,
  merge,
  switchMap,
  tap,
  type Observable,
  type Subscription,
} from 'rxjs';
import { environment } from '../../../environments/environment';
import { ZerlinService } from '../../core/account/zerlin.service';
import { CameraService, type CameraOptions, type CameraPreview, type CameraState } from '../../core/native/camera';
import { QrCodeService } from '../../core/native/qr-code';
import { collectionUrl } from '../../core/platform/app-urls';
import { NavigationService } from '../../core/platform/navigation.service';
import { WhatPlatformService } from '../../core/platform/what-platform.service';
import { Dialogs } from '../../core/ui/dialogs';
import { OcrService } from './ocr.service';

type Reader = (camera: CameraPreview) => Observable<string | undefined>;

/**
 * Runs the camera of a scan page, and reads QR codes or serial numbers in its picture. Each page provides its own:
 * Ionic may destroy a left page after its successor has started, which would stop a shared camera.
 */
@Injectable()
export class ScannerService {
  private readonly camera = inject(CameraService);
  private readonly dialogs = inject(Dialogs);
  private readonly history = inject(NavigationService);
  private readonly navigation = inject(NavController);
  private readonly ocr = inject(OcrService);
  private readonly platform = inject(Platform);
  private readonly qrCodes = inject(QrCodeService);
  private readonly router = inject(Router);
  private readonly whatPlatform = inject(WhatPlatformService);
  private readonly zerlin = inject(ZerlinService);

  private readonly scanEvents = new Subject<string | undefined>();
  private readonly state = signal<CameraState>({ status: 'off' });
  private readonly light = signal(false);
  private scanning?: Subscription;

  readonly status = computed(() => this.state().status);
  /** Why there is no picture. */
  readonly failure = computed(() =>
    (['refused', 'missing', 'failed'] as const).find((failure) => failure === this.status()),
  );
  readonly preview = computed(() => {
    const state = this.state();
    return state.status === 'running' ? state : undefined;
  });
  readonly hasLight = computed(() => !!this.preview()?.hasTorch);
  readonly isLightOn = this.light.asReadonly();

  /**
   * Calls `start` each time the page at `pageUrl` is shown, and stops the camera when it is left. It follows the URL:
   * Ionic calls no leave hook on a tab's page when a page outside the tabs covers it.
   * Emits for each frame that is read: its text, or undefined. A code is repeated for as long as it is in view.
   */
  runOnPage(pageUrl: string, start: () => void): Observable<string | undefined> {
    return this.history.currentRoute.pipe(
      distinctUntilChanged(),
      switchMap((url) => {
        // A link may have added a query, and only the exact URL scans.
        if (url.startsWith(`${pageUrl}?`)) void this.router.navigateByUrl(pageUrl, { replaceUrl: true });
        if (url !== pageUrl) return EMPTY;
        start();
        return this.scanEvents.pipe(finalize(() => this.disableQrScanner()));
      }),
    );
  }

  /** Starts the camera anew, in place of any scan that is running. */
  enableQrScanner(video: HTMLVideoElement): void {
    this.enable(video, () => merge(this.qrCodes.scan(video), this.handleZerlinTestnetScan()), { isForCodes: true });
  }

  enableOcrScanner(video: HTMLVideoElement): void {
    this.enable(video, (camera) => this.ocr.scan(camera));
  }

  /** Starts the camera for photos, and reads nothing in its picture. */
  enableCamera(video: HTMLVideoElement, options: CameraOptions): void {
    this.enable(video, () => EMPTY, options);
  }

  /** Stops the camera, whatever it was started for. */
  disableQrScanner(): void {
    this.scanning?.unsubscribe();
    this.show({ status: 'off' });
  }

  enableLight(): Promise<void> {
    return this.switchLight(true);
  }

  disableLight(): Promise<void> {
    return this.switchLight(false);
  }

  toogleLight(): void {
    void this.switchLight(!this.light());
  }

  private async switchLight(isOn: boolean): Promise<void> {
    const preview = this.preview();
    if (!preview?.hasTorch) return;
    try {
      await preview.setTorch(isOn);
      if (preview === this.preview()) this.light.set(isOn);
    } catch (error) {
      console.warn('The torch was not switched', error);
    }
  }

  private enable(
    video: HTMLVideoElement,
    read: Reader,
    options?: CameraOptions,
    shouldExplain = this.platform.is('android'),
  ): void {
    this.disableQrScanner();
    this.scanning = this.camera
      .cameraPreview(video, options)
      .pipe(
        tap((state) => {
          this.show(state);
          if (state.status !== 'refused' || !shouldExplain) return;
          // Only once: after a second refusal Android no longer asks, and the page points to the settings.
          shouldExplain = false;
          void this.displayModalExplaining(() => this.enable(video, read, options, false));
        }),
        switchMap((state) => (state.status === 'running' ? read(state) : EMPTY)),
      )
      .subscribe({
        next: (text) => this.scanEvents.next(text),
        error: (error: unknown) => {
          console.warn('The code reader failed', error);
          this.show({ status: 'failed' });
        },
      });
  }

  private show(state: CameraState): void {
    this.state.set(state);
    this.light.set(false); // the torch goes out with its camera
  }

  private async displayModalExplaining(askAgain: () => void): Promise<void> {
    const wantsCamera = await this.dialogs.confirm({
      message: 'Error.androidCameraPermissionNeeded.message',
      yes: 'Error.androidCameraPermissionNeeded.ok',
      no: 'Error.androidCameraPermissionNeeded.cancel',
      backdropDismiss: false,
    });
    if (this.scanning?.closed) return; // a link or a tag has opened another page meanwhile
    if (wantsCamera) askAgain();
    else await this.navigation.navigateRoot(collectionUrl);
  }

  /** In a browser, a wallet on the maker's own test network is shown a certificate of that network. */
  private handleZerlinTestnetScan(): Observable<string> {
    if (!this.whatPlatform.shouldBeMock()) return EMPTY;
    return this.zerlin.$walletInitialize.pipe(
      filter((network) => network === 'zerlintestnet'),
      map((network) => `https://${environment.certificateLinkHosts[network][0]}/28408,b3kfyv8nqdum`),
    );
  }
}
