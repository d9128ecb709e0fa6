import { Component, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { close } from 'ionicons/icons';
import { NavigationService } from '../../../core/platform/navigation.service';
import { statusBarOfPage } from '../../../core/platform/status-bar.service';
import { TabsService } from '../../../core/platform/tabs.service';
import { CodeScanPage } from '../code-scan-page';
import { nothingOnTag } from '../scan.service';
import { ScannerService } from '../scanner.service';
import { NfcComponent } from './nfc.component';
import { ScannerComponent } from './scanner.component';

/** The scan tab: the camera's picture on the whole screen and, on an iPhone, the way to the NFC reader. */
@Component({
  selector: 'app-scan-v2',
  imports: [IonIcon, NfcComponent, ScannerComponent, TranslatePipe],
  providers: [ScannerService],
  templateUrl: './scan-v2.page.html',
  styleUrl: './scan-v2.page.scss',
})
export class ScanV2Page extends CodeScanPage {
  private readonly navigation = inject(NavigationService);
  private readonly tabs = inject(TabsService);

  protected readonly pageUrl = '/tab/scan-full-page';
  protected readonly screenName = 'scanFullScreen';
  protected readonly selectedMode = signal<'QR_CODE' | 'NFC'>('QR_CODE');
  /** Whether the iPhone's reading sheet is open, or its tag is being opened. */
  protected readonly isReadingTag = signal(false);
  /** The key of the reason why the last tag leads nowhere. */
  protected readonly tagProblem = signal<string | undefined>(undefined);

  constructor() {
    super();
    addIcons({ close });
    statusBarOfPage(
      () => (this.selectedMode() === 'NFC' ? 'blackTextOnPage' : 'blackBackground'),
      () => true,
    );
  }

  protected override activateQrScan(): void {
    this.selectedMode.set('QR_CODE');
    super.activateQrScan();
  }

  protected async activateNfc(): Promise<void> {
    if (!(await this.scanNFC())) return;
    this.isReadingTag.set(true);
    this.selectedMode.set('NFC');
    void this.scanner.disableLight(); // this mode has no switch for it
  }

  protected onTagRead(problem?: string): void {
    this.isReadingTag.set(false);
    this.tagProblem.set(problem === 'Scan.notReadable' ? nothingOnTag : problem); // that text speaks of a QR code
  }

  protected navigationBack(): void {
    this.tabs.setHidden(false);
    this.navigation.back();
  }
}
