/* eslint-disable no-restricted-syntax -- a public site, framed from here */
const player = 'https://www.youtube.com/embed/';
const filmPage = 'https://www.youtube.com/watch?v=';
const stills = 'https://img.youtube.com/vi/';
/* eslint-enable no-restricted-syntax */

const paths = [
  String.raw`embed/`,
  String.raw`v/`,
  String.raw`watch\?v=`,
  String.raw`watch\?app=desktop&v=`,
  String.raw`user/\S+`,
  String.raw`ytscreeningroom\?v=`,
  String.raw`sandalsResorts#\w/\w/.*/`,
];
const videoId = new RegExp(String.raw`(?:youtu\.be/|youtube\.com/(?:${paths.join('|')}))([^/&?]{10,12})`);

export interface YoutubeFields {
  ytId: string;
  thumbnail: string;
  embedURL: string;
}

/** Undefined when the address names no video. */
export const extractYoutubeId = (url: unknown): string | undefined =>
  typeof url === 'string' ? videoId.exec(url)?.[1] : undefined;

/** An id may end with the "#" of a time mark. Other odd characters are replaced: a browser reads "\" as "/". */
const pathSegment = (id: string): string => id.replace(/#.*/s, '').replace(/[^\w-]/g, '_');

export const getYoutubeThumbnail = (id: string): string => `${stills}${pathSegment(id)}/0.jpg`;

export const getYoutubeEmbedUrl = (id: string): string => player + pathSegment(id);

export const getYoutubePage = (id: string): string => filmPage + pathSegment(id);

/** Completes a media or link record in place. Undefined, with the record unchanged, when it names no video. */
export function getYoutubeMedia<Media extends { url?: string }>(media: Media): (Media & YoutubeFields) | undefined {
  const ytId = extractYoutubeId(media.url);
  if (!ytId) return undefined;
  return Object.assign(media, { ytId, thumbnail: getYoutubeThumbnail(ytId), embedURL: getYoutubeEmbedUrl(ytId) });
}
