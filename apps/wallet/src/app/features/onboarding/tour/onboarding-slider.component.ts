/*
 * Builds the texts of the tour for the given kind of asset and decides what follows the four
 * steps. The steps report their heights, and the largest becomes the height they share. After
 * them, finalStep announces position 4 and then either ends the tour, if there is nothing to
 * claim, or brings up the claim step.
 */
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  ElementRef,
  Injector,
  afterNextRender,
  computed,
  inject,
  input,
  output,
  signal,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { CertificateSummary } from '@zerlin/zerlinjs';
import { CarouselDirective } from '../../../core/ui/carousel.directive';
import { OnboardingSliderItemComponent } from './onboarding-slider-item.component';

/** The tour of a passport at the first claim: four steps, then one that shows the projected claim control. */
@Component({
  selector: 'app-onboarding-slider',
  imports: [CarouselDirective, OnboardingSliderItemComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './onboarding-slider.component.html',
  styleUrl: './onboarding-slider.component.scss',
})
export class OnboardingSliderComponent {
  readonly assetType = input.required<'digitalAsset' | 'digitalTwin'>();
  readonly currentCertificate = input.required<Pick<CertificateSummary, 'isRequestable'>>();

  /** 0 to 3 while the steps show, 4 after the last. */
  readonly currentStep = output<number>();
  readonly skipOnBoarding = output();

  private readonly injector = inject(Injector);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** The last one holds the claim control. */
  protected readonly texts = computed(() =>
    [1, 2, 3, 4, 5].map((step) => ({
      title: `OnBoardingInPassport.${this.assetType()}.slide${step}.title`,
      description: `OnBoardingInPassport.${this.assetType()}.slide${step}.description`,
    })),
  );
  /**
   * Of the five texts, slice(0, -1) leaves slides 1 to 4 for the steps, and at(-1) below takes
   * slide 5 for the claim step.
   */
  protected readonly steps = computed(() => this.texts().slice(0, -1));
  protected readonly lastStep = computed(() => this.texts().at(-1)!);
  protected readonly showFinalStep = signal(false);
  protected readonly maxHeight = signal(0);

  protected setContainerHeight(height: number): void {
    // The height only ever grows: reports of 300, 340 and 320 give 300, 340 and 340. The order in
    // which the steps report therefore doesn't affect the outcome.
    this.maxHeight.update((highest) => Math.max(highest, height));
  }

  protected finalStep(): void {
    // The four steps have the indices 0 to 3, so their number is the position after the last. It
    // goes out before skipOnBoarding, so a listener learns the position before the end.
    this.currentStep.emit(this.steps().length);
    // Read at this moment, so a certificate that stopped being requestable during the tour ends it
    // here.
    if (!this.currentCertificate().isRequestable) {
      this.skipOnBoarding.emit();
      return;
    }
    this.showFinalStep.set(true);
    // The heading can take the focus only once the new state is rendered. The injector is passed
    // along because this method runs outside an injection context, where afterNextRender would
    // throw without one. Moving the focus matters for keyboard and screen reader users, as the
    // slides with the button they pressed are gone.
    afterNextRender(() => this.element.querySelector<HTMLElement>('.final h2')?.focus(), { injector: this.injector });
  }
}
