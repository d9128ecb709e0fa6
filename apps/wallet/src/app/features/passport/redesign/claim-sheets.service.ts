import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import type { Observable } from 'rxjs';
import { Dialogs } from '../../../core/ui/dialogs';
import { pictureOf } from '../../../core/ui/kit/media/media-carousel-item';
import { ShownProduct } from './shown-product';

const loadCongratulation = () => import('./sheets/claim-congrats-modal.component');

/** Opens what a user sees before and after a first claim. Each call resolves when the user has closed it. */
@Injectable()
export class ClaimSheets {
  private readonly dialogs = inject(Dialogs);
  private readonly shown = inject(ShownProduct);
  private readonly translate = inject(TranslateService);

  /** While the claim is under way, so that the card opens at once. */
  preloadCongratulation(): void {
    loadCongratulation().catch(() => undefined); // the card tries again
  }

  /** `description` is a translation key. The card stays open when another page takes the place of this one. */
  async openClaimCongratsModal(description: string): Promise<void> {
    const text = (key: string): string => this.translate.instant(key) as string;
    const item = { url: pictureOf(this.shown.carouselItems()), legend: this.shown.summary()!.name };
    const { ClaimCongratsModalComponent } = await loadCongratulation();
    await this.dialogs.modal(ClaimCongratsModalComponent, {
      cssClass: 'auto-height middle',
      inputs: {
        title: text('CertificateInfos.claimCongrat.congratulation'),
        description: text(description),
        buttonLabel: text('CertificateInfos.claimCongrat.buttonLabel'),
        item,
      },
    });
  }

  async openOnBoardingModal(closeOn: Observable<unknown>): Promise<void> {
    const { OnBoardingModalComponent } = await import('../../onboarding/tour/on-boarding-modal.component');
    await this.dialogs.modal(OnBoardingModalComponent, { cssClass: 'modal--bottom', closeOn });
  }
}
