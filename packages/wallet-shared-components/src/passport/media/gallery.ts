import type { CertificateDisplay, Media } from '../../display';
import { getYoutubeMedia } from './youtube';

/** One medium that the viewer can show. */
export interface GalleryItem {
  kind: 'picture' | '3dModel' | 'video' | 'youtube' | 'arPreview';
  /** Its position among the items of its kind. */
  index: number;
  /** The picture, model file, video file or player. Empty when a pair lacks its second half. */
  url: string;
  thumbnail: string;
  order: number;
}

export interface Gallery {
  /** In the certificate's own order. */
  items: GalleryItem[];
  /** Shown first. Never a YouTube video, which would contact a third party unasked. */
  initial?: GalleryItem;
  /** Files for the phone's augmented-reality viewer. */
  arAssets: string[];
  /** Whether the strip of thumbnails is worth showing. */
  hasChoice: boolean;
}

const item = (kind: GalleryItem['kind'], index: number, still: Media | undefined, url = ''): GalleryItem => ({
  kind,
  index,
  url,
  thumbnail: still?.url ?? '',
  order: still?.order ?? 0,
});

export function galleryOf(record: Partial<CertificateDisplay> = {}): Gallery {
  const { medias = [], threeDimensionalMedias = [], videoMedias = [], arMedias = [] } = record;
  const pictures = (record.pictures ?? [])
    .map((picture) => (typeof picture === 'string' ? { url: picture } : picture))
    .map((picture, index) => item('picture', index, picture, picture.url));
  const models = threeDimensionalMedias.map(({ preview, asset }, index) => item('3dModel', index, preview, asset?.url));
  const videos = videoMedias.map(({ preview, video }, index) => item('video', index, preview, video?.url));
  // Only the address is passed on, so that an `embedURL` written by the brand is never framed.
  const youtubeVideos = medias
    .filter(({ mediaType }) => mediaType === 'youtube')
    .flatMap(({ url, order }, index) => {
      const video = getYoutubeMedia({ url });
      return video ? item('youtube', index, { url: video.thumbnail, order }, video.embedURL) : [];
    });
  const arPreviews = arMedias.flatMap(({ preview }, index) =>
    preview ? item('arPreview', index, preview, preview.url) : [],
  );

  return {
    items: [...pictures, ...models, ...videos, ...youtubeVideos, ...arPreviews].sort((a, b) => a.order - b.order),
    initial: pictures[0] ?? models[0] ?? videos[0],
    arAssets: medias.flatMap(({ type, url }) => ((type === 'ARPrimaryAsset' || type === 'ARAsset') && url) || []),
    hasChoice: pictures.length + medias.length + models.length + videos.length > 1,
  };
}
