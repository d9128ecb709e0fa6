import { Injectable, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { firstValueFrom } from 'rxjs';
import { badgeListUrl } from '../../../core/platform/app-urls';
import { FeatureFlipService } from '../../../core/platform/feature-flip.service';
import { scanTabOf } from '../../../core/platform/scan-tab';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { PoapService } from '../../badges/poap.service';
import { brandUrl } from '../collection-urls';

/** What a tap in the collection does, in both of its looks. The page provides it. */
@Injectable()
export class CollectionActionsService {
  private readonly badgeIssuer = inject(PoapService).poapAddress;
  private readonly eventLogger = inject(EventLoggerService);
  private readonly flips = inject(FeatureFlipService);
  private readonly navigation = inject(NavController);

  /** Takes the address of the brand, or of the badges' issuer. */
  onClickOnBrand(address: string): void {
    this.eventLogger.logEvent('brand-list_clickOnBrand', { address });
    void this.navigation.navigateForward(address === this.badgeIssuer ? badgeListUrl : brandUrl(address));
  }

  async onClickScanFirstProduct(): Promise<void> {
    const flips = await firstValueFrom(this.flips.$features());
    await this.navigation.navigateForward(`/tab/${scanTabOf(flips)}`);
  }

  onClickBackupViewer(): void {
    this.eventLogger.logEvent('brand-list_clickBackupViewer');
    void this.navigation.navigateForward('/home-import');
  }

  backupCurrentWallet(): void {
    this.eventLogger.logEvent('brand-list_clickBackUpCurrentWallet');
    void this.navigation.navigateForward('/home-backup');
  }
}
