import { Component, inject, output } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { flash, flashOffOutline, giftOutline } from 'ionicons/icons';
import { FeatureFlipService } from '../../../core/platform/feature-flip.service';
import { singleFlight } from '../../../core/helpers/single-flight';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { ConnectedApps } from '../../dapps/connected-apps.service';
import { DemoPassportService } from '../../incoming-links/demo-passport.service';
import { CameraFailureComponent } from '../camera-failure/camera-failure.component';
import { ScannedTextService } from '../scanned-text.service';
import { ScannerService } from '../scanner.service';
import { QrCodeOverlayComponent } from './qr-code-overlay.component';

/** What lies over the camera's picture: the frame, the help and the torch, or why there is no picture. */
@Component({
  selector: 'app-scanner',
  imports: [CameraFailureComponent, IonIcon, QrCodeOverlayComponent, TranslatePipe],
  templateUrl: './scanner.component.html',
  styleUrl: './scanner.component.scss',
})
export class ScannerComponent {
  readonly retry = output();

  private readonly connectedApps = inject(ConnectedApps);
  private readonly demo = inject(DemoPassportService);
  private readonly eventLogger = inject(EventLoggerService);
  protected readonly scannedText = inject(ScannedTextService);
  protected readonly scanner = inject(ScannerService);

  protected readonly showDemoPassport = toSignal(inject(FeatureFlipService).$isFeatureFlip('demoPassport'));

  protected readonly canConnectApps = toSignal(inject(FeatureFlipService).$isFeatureFlip('walletConnect'));

  constructor() {
    addIcons({ flash, flashOffOutline, giftOutline });
  }

  protected readonly walletConnectCompatible = singleFlight(async () =>
    (await this.connectedApps.firstVersion()).displayCompatibleModal(),
  );

  protected requestDemoPassport(): void {
    this.eventLogger.logEvent('getDemoPassport');
    void this.demo.getDemoPassport();
  }
}
