import { Component, ElementRef, afterRenderEffect, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import type { ViewDidEnter } from '@ionic/angular';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { StyleService } from '@zerlinprivate/wallet-shared-components/frame';
import { addIcons } from 'ionicons';
import { arrowBack, chevronBack } from 'ionicons/icons';
import { FeatureFlipService } from '../../../core/platform/feature-flip.service';
import { NavigationService } from '../../../core/platform/navigation.service';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { focusUnlessTaken } from '../../../core/ui/focus-unless-taken';
import { pageDialogs } from '../../../core/ui/page-dialogs';
import { ReadFailedComponent } from '../../../core/ui/read-failed.component';
import { NotExistToastComponent } from '../legacy/not-exist-toast.component';
import { sharedModalStyle } from '../product-detail/shared-modal-style';
import { BadgePassportService } from './badge-passport.service';
import { ClaimBadgeService } from './claim-badge.service';
import { PoapDetailLegacyComponent } from './poap-detail-legacy.component';
import { PoapDetailNewComponent } from './poap-detail-new.component';

/** An attendance badge, shown like the passport of a product. On a claim link it can be claimed. */
@Component({
  selector: 'app-poap-detail',
  imports: [
    IonContent,
    IonIcon,
    IonSpinner,
    NotExistToastComponent,
    PoapDetailLegacyComponent,
    PoapDetailNewComponent,
    ReadFailedComponent,
    TranslatePipe,
  ],
  providers: [BadgePassportService, ClaimBadgeService, pageDialogs],
  templateUrl: './poap-detail.page.html',
  styleUrl: './poap-detail.page.scss',
  host: { '[class.redesigned]': 'isRedesigned()' },
})
export class PoapDetailPage implements ViewDidEnter {
  private readonly eventLogger = inject(EventLoggerService);
  private readonly tokenId = inject(ActivatedRoute).snapshot.paramMap.get('tokenId') ?? undefined;

  protected readonly navigation = inject(NavigationService);
  protected readonly passport = inject(BadgePassportService);
  protected readonly isRedesigned = toSignal(inject(FeatureFlipService).$isFeatureFlip('newProductDetail'));

  constructor() {
    addIcons({ arrowBack, chevronBack });
    inject(StyleService).initStyle(sharedModalStyle());

    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const isShown = computed(() => !!this.passport.badge());
    afterRenderEffect(() => {
      const heading = host.querySelector<HTMLElement>('h1');
      if (isShown() && heading) focusUnlessTaken(heading);
    });
  }

  ionViewDidEnter(): void {
    this.eventLogger.logScreen('poap-details', { certificateId: this.tokenId, type: 'poap' });
  }
}
