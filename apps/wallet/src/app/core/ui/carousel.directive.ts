import { Directive, ElementRef, inject, signal } from '@angular/core';
import type { SwiperContainer } from 'swiper/element/bundle';
import { wantsLessMotion } from '../helpers/reduced-motion';

/** Wraps a Swiper carousel, and loads the library on first use. */
@Directive({
  selector: 'swiper-container',
  exportAs: 'carousel',
  host: { '(swiperinit)': 'hideOthers()', '(swiperslidechange)': 'onSlideChange()' },
})
export class CarouselDirective {
  private readonly element = inject<ElementRef<SwiperContainer>>(ElementRef).nativeElement;

  /** The index of the visible slide. */
  readonly shown = signal(0);

  constructor() {
    void import('swiper/element/bundle').then(({ register }) => register());
  }

  next(): void {
    this.element.swiper.slideNext(this.speed());
  }

  previous(): void {
    this.element.swiper.slidePrev(this.speed());
  }

  protected onSlideChange(): void {
    this.shown.set(this.element.swiper.activeIndex);
    this.hideOthers()?.querySelector<HTMLElement>('[tabindex="-1"]')?.focus({ preventScroll: true });
  }

  /** Makes the hidden slides inert for screen readers and the keyboard. Returns the visible slide. */
  protected hideOthers(): HTMLElement | undefined {
    const slides = [...this.element.querySelectorAll('swiper-slide')];
    slides.forEach((slide, index) => (slide.inert = index !== this.shown()));
    return slides[this.shown()];
  }

  private speed(): number | undefined {
    return wantsLessMotion() ? 0 : undefined;
  }
}
