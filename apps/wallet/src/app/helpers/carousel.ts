/** Makes the elements swiper-container and swiper-slide known to the page; until then they show nothing. */
export async function loadCarousel(): Promise<void> {
  const { register } = await import('swiper/element/bundle');
  register();
}
