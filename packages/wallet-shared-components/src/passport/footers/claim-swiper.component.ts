import { Component, inject, input, output } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { ImageSourcePipe } from '../../pipes/pipes';
import { StyleService } from '../../services/style.service';
import { SlideToEndDirective } from './slide-to-end.directive';

/** Slide to claim. Keyboards and screen readers, which can't drag, get a visually hidden button. */
@Component({
  selector: 'app-claim-swiper',
  imports: [ImageSourcePipe, SlideToEndDirective, TranslatePipe],
  template: `
    <div class="track" [class.claiming]="isClaiming()" [style.font-family]="theme()?.fonts?.text">
      <div class="knob" libSlideToEnd (pointerdown)="touched.emit()" (reachedEnd)="onSwipeComplete.emit(true)">
        <img [src]="'assets/imgs/img_product_claim.svg' | imageSrc" alt="" draggable="false" />
      </div>
      <span aria-hidden="true">{{ 'CertificateInfos.claimOwnership' | translate }}</span>
      <button type="button" (focus)="touched.emit()" (click)="onSwipeComplete.emit(true)">
        {{ 'CertificateInfos.nftClaimButton' | translate }}
      </button>
    </div>
  `,
  styleUrl: './claim-swiper.component.scss',
})
export class ClaimSwiperComponent {
  /** Keeps the knob at its end. */
  readonly isClaiming = input(false);
  // eslint-disable-next-line @angular-eslint/no-output-on-prefix -- the name that hosts bind
  readonly onSwipeComplete = output<boolean>();
  /** Emits when the knob is touched or the button focused, as the user may be about to claim. */
  readonly touched = output();

  protected readonly theme = toSignal(inject(StyleService).libraryCustomTheme);
}
