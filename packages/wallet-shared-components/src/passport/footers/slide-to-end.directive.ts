import { Directive, ElementRef, inject, output, signal } from '@angular/core';

/**
 * Makes an element a knob that is dragged to the right along its parent, up to the parent's padding. From there it goes
 * back, unless its host keeps it.
 * The knob has the class `slider-reset` while it is not held.
 */
@Directive({
  selector: '[libSlideToEnd]',
  host: {
    style: 'touch-action: none',
    '[class.slider-reset]': 'originFinger() === undefined',
    '[style.transform]': '`translateX(${offset()}px)`',
    '(pointerdown)': 'start($event)',
    '(pointermove)': 'slide($event)',
    '(pointerup)': 'reset()',
    '(pointercancel)': 'reset()',
    '(lostpointercapture)': 'reset()',
    // On iOS, Ionic takes a drag from the screen's left edge for "go back".
    '(touchstart)': '$event.stopPropagation()',
    '(mousedown)': '$event.stopPropagation()',
  },
})
export class SlideToEndDirective {
  /** Fires during the movement, at most once for each press. */
  readonly reachedEnd = output();

  private readonly knob = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly originFinger = signal<number | undefined>(undefined);
  protected readonly offset = signal(0);

  protected start(event: PointerEvent): void {
    if (!event.isPrimary || event.button !== 0) return;
    this.knob.setPointerCapture(event.pointerId); // so that a release anywhere ends the drag
    this.originFinger.set(event.clientX);
  }

  protected slide(event: PointerEvent): void {
    const origin = this.originFinger();
    if (origin === undefined || !event.isPrimary) return;
    const displacement = event.clientX - origin;
    if (displacement >= this.run()) {
      this.reset();
      this.reachedEnd.emit();
    } else if (displacement > 0) {
      this.offset.set(displacement);
    }
  }

  protected reset(): void {
    if (this.originFinger() === undefined) return;
    this.originFinger.set(undefined);
    this.offset.set(0);
  }

  private run(): number {
    const track = this.knob.parentElement!;
    const { paddingLeft, paddingRight } = getComputedStyle(track);
    const padding = (parseFloat(paddingLeft) || 0) + (parseFloat(paddingRight) || 0);
    return track.getBoundingClientRect().width - padding - this.knob.getBoundingClientRect().width;
  }
}
