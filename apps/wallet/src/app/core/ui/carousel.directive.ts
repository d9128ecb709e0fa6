import { Directive, ElementRef, inject, signal } from '@angular/core';
import type { SwiperContainer } from 'swiper/element/bundle';
import { wantsLessMotion } from '../helpers/reduced-motion';

/** Slides side by side, of which one shows. Its library is loaded with the first of them. */
@Directive({
  selector: 'swiper-container',
  exportAs: 'carousel',
  host: { '(swiperinit)': 'hideOthers()', '(swiperslidechange)': 'turnToShown()' },
})
export class CarouselDirective {
  private readonly element = inject<ElementRef<SwiperContainer>>(ElementRef).nativeElement;

  /** Counted from 0. */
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

  protected turnToShown(): void {
    this.shown.set(this.element.swiper.activeIndex);
    this.hideOthers()?.querySelector<HTMLElement>('[tabindex="-1"]')?.focus({ preventScroll: true });
  }

  /** Who listens to the page or goes through it by keys finds only the slide that shows. */
  protected hideOthers(): HTMLElement | undefined {
    const slides = [...this.element.querySelectorAll('swiper-slide')];
    slides.forEach((slide, index) => (slide.inert = index !== this.shown()));
    return slides[this.shown()];
  }

  private speed(): number | undefined {
    return wantsLessMotion() ? 0 : undefined;
  }
}
