/** One medium of a product. */
export interface MediaCarouselItem {
  /** `ARPrimaryAsset` has no slide: the button "View in AR" of the first slide opens it. */
  type: 'picture' | 'video' | 'youtube' | 'AR' | '3dModel' | 'ARPrimaryAsset';
  /** The medium itself. Without it there is no slide. */
  url?: string;
  /** A still picture that stands for the medium. */
  preview?: string;
  order?: number;
}

/** Asks for the viewer that covers the screen. */
export interface FullscreenRequest {
  isFullscreen: true;
  /** Counts slides, not items. */
  currentMediaIndex: number;
  /** The message whose media are to be shown. */
  messageId?: string;
}

/** The media that are shown, in the order of the list. */
export const slidesOf = (items: readonly MediaCarouselItem[]): MediaCarouselItem[] =>
  items.filter(({ type, url }) => type !== 'ARPrimaryAsset' && url);

/** A picture that stands for the medium. */
export const stillOf = (item?: MediaCarouselItem): string | undefined =>
  item?.type === 'picture' ? item.url : item?.preview;

/** The picture that stands for the product. */
export const pictureOf = (items: readonly MediaCarouselItem[]): string | undefined =>
  stillOf(items.find(({ type }) => type === 'picture') ?? items[0]);
