/** What stands in for the library's elements, since jsdom can't lay out slides. It moves at once. */
class FakeSwiperContainer extends HTMLElement {
  swiper?: object;

  initialize(): void {
    const swiper = {
      activeIndex: 0,
      slideTo: (index: number) => {
        swiper.activeIndex = index;
        this.dispatchEvent(new CustomEvent('swiperslidechange', { detail: [swiper] }));
      },
      slideNext: () => swiper.slideTo(swiper.activeIndex + 1),
      slidePrev: () => swiper.slideTo(swiper.activeIndex - 1),
      update: () => undefined,
    };
    const initial = Number(this.getAttribute('initial-slide'));
    if (initial) swiper.slideTo(initial);
    this.swiper = swiper;
    this.dispatchEvent(new CustomEvent('swiperinit', { detail: [swiper] }));
  }
}

export const register = (): void => {
  if (!customElements.get('swiper-container')) customElements.define('swiper-container', FakeSwiperContainer);
};
