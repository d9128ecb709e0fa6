import { Directive, ElementRef, afterNextRender, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import type { Swiper } from 'swiper';
import type { SwiperContainer } from 'swiper/element/bundle';
import { wantsLessMotion } from '../helpers/reduced-motion';
import { firstScreenShown } from '../platform/first-screen';
import { WhatPlatformService } from '../platform/what-platform.service';

/** Wraps a Swiper carousel, and loads the library on first use. */
@Directive({
  selector: 'swiper-container',
  exportAs: 'carousel',
  host: {
    init: 'false', // until the slides are there: Swiper needs them for `initial-slide`
    '(swiperinit)': 'hideOthers()',
    '(swiperslidechange)': 'onSlideChange($event)',
    '(swiperslideslengthchange)': 'hideOthers()',
  },
})
export class CarouselDirective {
  private readonly element = inject<ElementRef<SwiperContainer>>(ElementRef).nativeElement;

  private readonly isWeb = inject(WhatPlatformService).isPWA();
  private readonly router = inject(Router);

  /** The index of the visible slide. */
  readonly shown = signal(0);

  constructor() {
    afterNextRender(() => {
      // If the library can't be loaded, say nothing yet: the first swipe or arrow tries again, and reports a failure.
      this.start().catch(() => this.element.addEventListener('touchmove', () => void this.start(), { once: true }));
    });
  }

  async next(): Promise<void> {
    await this.start();
    this.element.swiper.slideNext(this.speed());
  }

  async previous(): Promise<void> {
    await this.start();
    this.element.swiper.slidePrev(this.speed());
  }

  /** Moves to a slide. Before the library is loaded, `initial-slide` decides. */
  show(index: number): void {
    if (index !== this.shown()) this.element.swiper?.slideTo(index, this.speed());
  }

  private async start(): Promise<void> {
    if (this.element.swiper) return;
    // The web edition loads its first picture before the library. In the app, the library is on the phone already.
    if (this.isWeb) await firstScreenShown(this.router);
    const { register } = await import('swiper/element/bundle');
    register();
    this.element.removeAttribute('init'); // Swiper starts again by itself if the element is moved
    if (this.element.isConnected) this.element.initialize();
  }

  /** For the initial slide the event comes before `element.swiper` is set. */
  protected onSlideChange(event: Event): void {
    const [swiper] = (event as CustomEvent<[Swiper]>).detail;
    this.shown.set(swiper.activeIndex);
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
