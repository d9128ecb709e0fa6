import { Component, DestroyRef, effect, inject, signal, viewChild, type ElementRef, type OnInit } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { addIcons } from 'ionicons';
import { arrowBack, flash, flashOff } from 'ionicons/icons';
import { firstValueFrom, takeUntil } from 'rxjs';
import { environment } from '../../../../environments/environment';
import { cropToWindow, encodePicture } from '../../../core/helpers/pictures';
import { singleFlight } from '../../../core/helpers/single-flight';
import type { CameraPreview } from '../../../core/native/camera';
import { certificateRoute } from '../../../core/platform/certificate-route';
import { NavigationService } from '../../../core/platform/navigation.service';
import { messageOfFailure } from '../../../core/platform/failures';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { CameraFailureComponent } from '../camera-failure/camera-failure.component';
import { ScannerService } from '../scanner.service';
import { ZozidService, type ZozidCertificate } from '../zozid.service';

const pageUrl = '/tab/scan-zozid';

/** Five times the size of the box on the page. */
const uploadSize = { width: 1500, height: 937 };
/** Enough for the box: it shows only a small part of the camera's picture. */
const cameraPixels = 3840;

/** The scan tab that recognises a product in a photo, and opens its passport. */
@Component({
  selector: 'app-scan-zozid',
  imports: [CameraFailureComponent, IonIcon, TranslatePipe],
  providers: [ScannerService],
  templateUrl: './scan-zozid.page.html',
  styleUrl: './scan-zozid.page.scss',
})
export class ScanZozidPage implements OnInit {
  private readonly destroyRef = inject(DestroyRef);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly loader = inject(LoaderService);
  private readonly navigation = inject(NavController);
  private readonly history = inject(NavigationService);
  private readonly toaster = inject(ToasterService);
  private readonly zozid = inject(ZozidService);
  protected readonly scanner = inject(ScannerService);

  private readonly isShown = toSignal(this.history.isShown(pageUrl));
  private readonly video = viewChild.required<ElementRef<HTMLVideoElement>>('video');
  private readonly box = viewChild<ElementRef<HTMLElement>>('box');

  /** The photo that is being recognised: the address of what it shows in the box. */
  protected readonly imageSrcData = signal<string | undefined>(undefined);

  constructor() {
    addIcons({ arrowBack, flash, flashOff });
    effect(() => {
      if (this.scanner.preview()) void this.scanner.enableLight();
    });
    effect((onCleanup) => {
      const url = this.imageSrcData();
      if (url) onCleanup(() => URL.revokeObjectURL(url));
    });
  }

  ngOnInit(): void {
    this.scanner
      .runOnPage(pageUrl, () => this.startCamera())
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe();
  }

  protected startCamera(): void {
    this.scanner.enableCamera(this.video().nativeElement, { pixels: cameraPixels });
  }

  protected readonly take = singleFlight(async () => {
    const preview = this.scanner.preview();
    const window = this.box()?.nativeElement;
    if (!preview || !window) return;
    try {
      await this.loader.during(() => this.authenticate(preview, window), {
        title: 'ScanZozid.croppingTheCurrentPhoto',
        onBack: () => this.history.back(),
      });
    } catch (error) {
      console.warn('Error Scan Zozid', (error as Error).message); // the error itself may quote a passphrase
      this.tell(messageOfFailure(error), 'danger');
    } finally {
      this.imageSrcData.set(undefined);
    }
  });

  protected onClickNavBack(): void {
    this.history.back();
  }

  private async authenticate(preview: CameraPreview, window: HTMLElement): Promise<void> {
    const view = { video: this.video().nativeElement, window };
    const { canvas } = await cropToWindow(await preview.takeSnapshot(), view, uploadSize);
    const photo = await encodePicture(canvas, 'image/jpeg');
    this.imageSrcData.set(URL.createObjectURL(photo));

    const certificate = await this.loader.during(() => this.recognise(photo), {
      title: 'ScanZozid.analysisFootprintProgress',
      onBack: () => this.history.back(),
    });
    if (!this.isShown()) return;
    if (!certificate) return this.tell('ScanZozid.authenticationFailed', 'warning');
    const { certificateId, passphrase } = certificate;
    this.eventLogger.logEvent('zozid scanned', { certificateId });
    const { network } = environment; // the reply names none
    await this.navigation.navigateForward(
      certificateRoute({ network, certificateId, passphrase, method: 'view' }, 'scan'),
    );
  }

  /** Undefined also if the page is left meanwhile, which ends the upload. */
  private recognise(photo: Blob): Promise<ZozidCertificate | undefined> {
    const sending = this.zozid.sendPhoto(photo).pipe(takeUntil(this.history.leaving(pageUrl)));
    return firstValueFrom(sending, { defaultValue: undefined });
  }

  private tell(message: string, color: 'danger' | 'warning'): void {
    this.toaster.show({ message, color, duration: 3000, position: 'middle' });
  }
}
