import type { ExternalContent, Media } from '@zerlinprivate/wallet-shared-components/display';
import { getYoutubeMedia } from '@zerlinprivate/wallet-shared-components/passport';
import type { MediaCarouselItem } from '../../../core/ui/kit/media/media-carousel-item';
import type { EnrichedNotification } from '../enriched-notification';

/** A message as its thread shows it. */
export interface ThreadMessageView {
  isAuthentic: boolean;
  brandLogo: string;
  title?: string;
  receptionTime: string;
  content: {
    /** Markup, if the message is authentic. */
    text: string;
    medias: MediaCarouselItem[];
    externalContents: ExternalContent[];
  };
}

/** A message that is not authentic has neither logo, nor pictures, nor links, and its text is shown as it stands. */
export function messageMapper(message: EnrichedNotification): ThreadMessageView {
  const { externalContents = [], isAuthentic, medias, smallBrandImage, time, title } = message;
  return {
    isAuthentic,
    brandLogo: isAuthentic ? smallBrandImage : '',
    title,
    receptionTime: time,
    content: {
      text: message.message ?? '',
      medias: isAuthentic ? getMedias(medias) : [],
      externalContents: isAuthentic ? externalContents.filter(({ url }) => url) : [],
    },
  };
}

/** The pictures and the YouTube videos. A message shows no other media. */
export function getMedias(medias: readonly Media[] = []): MediaCarouselItem[] {
  return medias.flatMap<MediaCarouselItem>(({ mediaType = 'picture', url }) => {
    if (mediaType === 'picture' && url) return { type: 'picture', url };
    const video = mediaType === 'youtube' && getYoutubeMedia({ url });
    return video ? { type: 'youtube', url: video.embedURL, preview: video.thumbnail } : [];
  });
}
