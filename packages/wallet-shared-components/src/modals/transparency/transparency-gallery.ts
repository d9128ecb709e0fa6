import type { TransparencyItem } from '../../display/entries';
import type { GalleryItem } from '../../passport/media/gallery';
import { extractYoutubeId, getYoutubeThumbnail } from '../../passport/media/youtube';

/** The pictures of an item, then its films. The films of an item with less than two pictures are not offered. */
export function transparencyGallery({ pictures = [], medias = [] }: TransparencyItem): GalleryItem[] {
  const ownPictures = medias.filter(({ mediaType, type }) => mediaType === 'picture' && type === 'transparencyPicture');
  const urls = [...pictures, ...ownPictures.map(({ url }) => url)].filter((url) => url !== undefined);
  const shown = urls.map((url, index): GalleryItem => ({ kind: 'picture', index, url, thumbnail: url, order: index }));
  if (shown.length < 2) return shown;

  const films = medias.filter(({ mediaType, type, url }) => mediaType !== 'picture' && type !== 'icon' && url);
  return [
    ...shown,
    ...films.map(({ mediaType, url = '', thumbnail }, index): GalleryItem => {
      const videoId = extractYoutubeId(url);
      const still = thumbnail ?? (videoId ? getYoutubeThumbnail(videoId) : '');
      return { kind: mediaType === 'youtube' ? 'youtube' : 'video', index, url, thumbnail: still, order: index };
    }),
  ];
}

/** Only YouTube's films stay: the website of any other is framed, and a forger's could pass for a page of the wallet. */
export const withoutWebsites = (item: TransparencyItem): TransparencyItem => ({
  ...item,
  medias: item.medias?.filter(({ mediaType, url }) => mediaType === 'picture' || extractYoutubeId(url)),
});
