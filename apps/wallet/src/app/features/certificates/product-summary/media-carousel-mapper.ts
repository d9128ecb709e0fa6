import type { Media } from '@zerlinprivate/wallet-shared-components/display';
import { getYoutubeMedia } from '@zerlinprivate/wallet-shared-components/passport';
import type { MediaCarouselItem } from '../../../core/ui/kit/media/media-carousel-item';
import type { ProductSummary } from './product-summary';

const backgrounds: ReadonlySet<unknown> = new Set([
  'itemBackgroundPicture',
  'certificateBackgroundPicture',
  'brandItemBackgroundPicture',
]);

/** The preview of each medium that consists of a still picture and a file. */
const previewTypes: Record<string, MediaCarouselItem['type']> = {
  videoPreview: 'video',
  ARPreview: 'AR',
  '3dModelPreview': '3dModel',
};

/** The product's media in their own order, without backgrounds. */
export function getMediaCarouselItemFromCertificate(summary?: ProductSummary): MediaCarouselItem[] {
  const medias = (summary?.medias ?? []).filter(({ type, url }) => url && !backgrounds.has(type));
  return medias.flatMap((media, index) => itemOf(media, medias.slice(index + 1)) ?? []);
}

function itemOf(media: Media, following: Media[]): MediaCarouselItem | undefined {
  const { type = '', mediaType = '', url, preview, order } = media;
  switch (mediaType) {
    case 'youtube': {
      // Only the address is passed on, so that an `embedURL` written by the brand is never framed.
      const video = getYoutubeMedia({ url });
      return video && { type: 'youtube', url: video.embedURL, preview: video.thumbnail, order };
    }
    case 'picture':
      return type === 'product' ? { type: 'picture', url, preview, order } : undefined;
    case 'video':
    case 'AR':
    case '3dModel':
      if (type === 'ARPrimaryAsset' && mediaType === 'AR') return { type: 'ARPrimaryAsset', url, order };
      if (previewTypes[type] !== mediaType) return undefined;
      return { type: mediaType, preview: url, url: fileOf(media, following), order };
    default:
      console.warn('Invalid media type:', type);
      return undefined;
  }
}

/** Issuers list each preview before its file. Media of other kinds may stand between them. */
function fileOf(preview: Media, following: Media[]): string | undefined {
  const next = following.find(({ mediaType }) => mediaType === preview.mediaType);
  return next?.type === preview.type ? undefined : next?.url;
}
