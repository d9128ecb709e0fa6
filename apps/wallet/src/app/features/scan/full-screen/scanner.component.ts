import { Component, computed, inject, output } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { flash, flashOffOutline, giftOutline, videocamOffOutline } from 'ionicons/icons';
import { CameraService } from '../../../core/native/camera';
import { FeatureFlipService } from '../../../core/platform/feature-flip.service';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { DemoPassportService } from '../../incoming-links/demo-passport.service';
import { ScannedTextService } from '../scanned-text.service';
import { ScannerService } from '../scanner.service';
import { QrCodeOverlayComponent } from './qr-code-overlay.component';

/** What lies over the camera's picture: the frame, the help and the torch, or why there is no picture. */
@Component({
  selector: 'app-scanner',
  imports: [IonIcon, QrCodeOverlayComponent, TranslatePipe],
  templateUrl: './scanner.component.html',
  styleUrl: './scanner.component.scss',
})
export class ScannerComponent {
  readonly retry = output();

  private readonly demo = inject(DemoPassportService);
  private readonly eventLogger = inject(EventLoggerService);
  protected readonly camera = inject(CameraService);
  protected readonly scannedText = inject(ScannedTextService);
  protected readonly scanner = inject(ScannerService);

  protected readonly showDemoPassport = toSignal(inject(FeatureFlipService).$isFeatureFlip('demoPassport'));
  protected readonly failure = computed(() =>
    (['refused', 'missing', 'failed'] as const).find((failure) => failure === this.scanner.status()),
  );

  constructor() {
    addIcons({ flash, flashOffOutline, giftOutline, videocamOffOutline });
  }

  protected toogleLight(): void {
    void (this.scanner.isLightOn() ? this.scanner.disableLight() : this.scanner.enableLight());
  }

  protected requestDemoPassport(): void {
    this.eventLogger.logEvent('getDemoPassport');
    void this.demo.getDemoPassport();
  }
}
