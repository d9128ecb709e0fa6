import { Component, computed, input, output } from '@angular/core';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { SlideToEndDirective } from '@zerlinprivate/wallet-shared-components/passport';
import { IconComponent, type IconConfig } from '../icon.component';

export interface ClaimSliderLoading {
  isLoading: boolean;
  /** Already translated. */
  label: string;
}

/** Slide to claim. It claims nothing itself. Keyboards and screen readers get a visually hidden button. */
@Component({
  selector: 'claim-slider',
  imports: [IconComponent, IonSpinner, SlideToEndDirective, TranslatePipe],
  template: `
    <div class="track" [class.loading]="isLoading()">
      @if (isLoading()) {
        <ion-spinner name="crescent" aria-hidden="true" />
      } @else {
        <div class="knob" libSlideToEnd (pointerdown)="touched.emit()" (reachedEnd)="onSwipeComplete.emit(true)">
          <app-icon [icon]="chevron" />
        </div>
        <span aria-hidden="true">{{ 'CertificateInfos.claimOwnership' | translate }}</span>
        <div class="end"></div>
      }
      <span role="status">{{ isLoading() ? loading()?.label : '' }}</span>
      <!-- It stays while the bar is loading, so that the focus does not get lost. -->
      <button
        type="button"
        [attr.aria-disabled]="isLoading()"
        (focus)="touched.emit()"
        (click)="isLoading() || onSwipeComplete.emit(true)"
      >
        {{ 'CertificateInfos.nftClaimButton' | translate }}
      </button>
    </div>
  `,
  styleUrl: './claim-slider.component.scss',
})
export class ClaimSliderComponent {
  /** Pass a new record to change the state. */
  readonly loading = input<ClaimSliderLoading>();
  // eslint-disable-next-line @angular-eslint/no-output-on-prefix -- the name that hosts bind
  readonly onSwipeComplete = output<boolean>();
  /** Emits when the knob is touched or the button focused, as the user may be about to claim. */
  readonly touched = output();

  protected readonly isLoading = computed(() => !!this.loading()?.isLoading);
  protected readonly chevron: IconConfig = {
    name: 'icon-chevron-right',
    fontSize: 25,
    color: '#11dd77',
    backgroundColor: 'transparent',
  };
}
