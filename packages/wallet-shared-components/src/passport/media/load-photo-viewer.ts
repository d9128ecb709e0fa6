/**
 * Loads what `lib-photo-viewer` needs. Await it before a `@defer` block shows that: such a block fails only once, and is
 * silent at later taps.
 */
export async function loadPhotoViewer(): Promise<void> {
  const [{ register }] = await Promise.all([import('swiper/element/bundle'), import('./photo-viewer.component')]);
  register();
}
