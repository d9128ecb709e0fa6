import { Component, Injector, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { BrandListItemComponent } from '@zerlinprivate/wallet-shared-components/tiles';
import { firstValueFrom } from 'rxjs';
import { FeatureFlipService } from '../../../core/platform/feature-flip.service';
import { scanTabOf } from '../../../core/platform/scan-tab';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { ReadFailedComponent } from '../../../core/ui/read-failed.component';
import { TestModeNoticeComponent } from '../../../core/ui/test-mode-notice.component';
import { PoapService } from '../../badges/poap.service';
import { badgeListUrl, brandUrl } from '../collection-urls';
import { CollectionService } from '../collection.service';
import { BrandListNewComponent } from './brand-list-new.component';

/** The first screen: what the wallet holds, with one tile for each brand and one for its badges. */
@Component({
  selector: 'app-product',
  imports: [
    BrandListItemComponent,
    BrandListNewComponent,
    IonContent,
    IonHeader,
    IonTitle,
    IonToolbar,
    ReadFailedComponent,
    TestModeNoticeComponent,
    TranslatePipe,
  ],
  providers: [CollectionService],
  templateUrl: './brand-list.page.html',
  styleUrl: './brand-list.page.scss',
})
export class BrandListPage {
  private readonly badgeIssuer = inject(PoapService).poapAddress;
  private readonly eventLogger = inject(EventLoggerService);
  private readonly flips = inject(FeatureFlipService);
  private readonly injector = inject(Injector);
  private readonly navigation = inject(NavController);

  protected readonly collection = inject(CollectionService);
  protected readonly isRedesigned = toSignal(this.flips.$isFeatureFlip('newCollectionsList'));
  protected readonly showDemoPassport = toSignal(this.flips.$isFeatureFlip('demoPassport'));

  constructor() {
    this.eventLogger.logScreen('brand-list', {});
  }

  protected onClickOnBrand(address: string): void {
    this.eventLogger.logEvent('brand-list_clickOnBrand', { address });
    void this.navigation.navigateForward(address === this.badgeIssuer ? badgeListUrl : brandUrl(address));
  }

  protected async onClickScanFirstProduct(): Promise<void> {
    const flips = await firstValueFrom(this.flips.$features());
    await this.navigation.navigateForward(`/tab/${scanTabOf(flips)}`);
  }

  protected onClickBackupViewer(): void {
    this.eventLogger.logEvent('brand-list_clickBackupViewer');
    void this.navigation.navigateForward('/home-import');
  }

  protected backupCurrentWallet(): void {
    this.eventLogger.logEvent('brand-list_clickBackUpCurrentWallet');
    void this.navigation.navigateForward('/home-backup');
  }

  protected async requestDemoPassport(): Promise<void> {
    const { DemoPassportService } = await import('../../incoming-links/demo-passport.service');
    await this.injector.get(DemoPassportService).getDemoPassport();
  }
}
