/*
 * Displays one step and passes what the user does on to the parent through outputs, without
 * keeping a position of its own. It also reports its natural height and takes a common minimum
 * height in return, so that a parent can make all steps equally tall.
 */
import { Component, ElementRef, inject, input, output, type OnDestroy } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

/** One step of the tour over a passport. */
@Component({
  selector: 'app-onboarding-slider-item',
  imports: [TranslatePipe],
  templateUrl: './onboarding-slider-item.component.html',
  styleUrl: './onboarding-slider-item.component.scss',
  host: { '[style.min-height.px]': 'maxHeight()' },
})
export class OnboardingSliderItemComponent implements OnDestroy {
  readonly title = input('');
  readonly description = input('');
  readonly backward = input(true);
  /** Reserves the arrow's space even when it is hidden. */
  readonly backwardDisplay = input(true);
  readonly forward = input(true);
  readonly forwardDisplay = input(true);
  readonly skipBtn = input(true);
  readonly gotItBtn = input(false);
  /** The height that all steps have in common. */
  readonly maxHeight = input<number>();

  readonly skipClicked = output();
  readonly goItClicked = output();
  readonly swipeNxt = output();
  readonly swipePrev = output();
  readonly containerHeight = output<number>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /**
   * The height is taken once, 200 ms after creation, because offsetHeight is 0 until the element
   * is laid out. Later changes in size aren't reported.
   */
  private readonly measuring = setTimeout(() => this.containerHeight.emit(this.element.offsetHeight), 200);

  ngOnDestroy(): void {
    // A step that is removed within the 200 ms must not measure and emit afterwards.
    clearTimeout(this.measuring);
  }
}
