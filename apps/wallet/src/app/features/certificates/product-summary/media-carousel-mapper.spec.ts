import type { Media } from '@zerlinprivate/wallet-shared-components/display';
import { expect, it, vi } from 'vitest';
import { getMediaCarouselItemFromCertificate } from './media-carousel-mapper';
import { certificateSummaryMapper } from './product-summary';

const slidesOf = (...medias: Media[]) =>
  getMediaCarouselItemFromCertificate({ ...certificateSummaryMapper({ certificateId: '7' }), medias });

const photo = { mediaType: 'picture', type: 'product', url: 'photo.png', preview: 'small.png', order: 1 };
const still = { mediaType: 'video', type: 'videoPreview', url: 'still.png', order: 2 };
const film = { mediaType: 'video', type: 'video', url: 'film.mp4', order: 3 };
const background = { mediaType: 'picture', type: 'itemBackgroundPicture', url: 'paper.png' };
const filmSlide = { type: 'video', preview: 'still.png', url: 'film.mp4', order: 2 };

it.each<[string, Media[], object[]]>([
  ['a picture', [photo], [{ type: 'picture', url: 'photo.png', preview: 'small.png', order: 1 }]],
  ['pictures in another role', [background, { ...photo, type: 'icon' }, { ...photo, url: '' }], []],
  ['a film after its still', [still, background, film], [filmSlide]],
  ['a film that the order has parted from its still', [still, photo, film], [filmSlide, { type: 'picture' }]],
  ['a still without film', [still, photo], [{ type: 'video', url: undefined }, { type: 'picture' }]],
  [
    'a still without film before another film',
    [{ ...still, url: 'first.png' }, still, film],
    [{ url: undefined }, filmSlide],
  ],
  [
    'models',
    [
      { mediaType: '3dModel', type: '3dModelPreview', url: 'watch.png' },
      { mediaType: '3dModel', type: '3dModelAsset', url: 'watch.glb' },
      { mediaType: 'AR', type: 'ARPreview', url: 'table.png' },
      { mediaType: 'AR', type: 'ARAsset', url: 'table.glb' },
      { mediaType: 'AR', type: 'ARPrimaryAsset', url: 'main.glb' },
    ],
    [
      { type: '3dModel', preview: 'watch.png', url: 'watch.glb' },
      { type: 'AR', preview: 'table.png', url: 'table.glb' },
      { type: 'ARPrimaryAsset', url: 'main.glb' },
    ],
  ],
])('the slides of %s', (_, medias, slides) => {
  expect(slidesOf(...medias)).toMatchObject(slides);
  expect(slidesOf(...medias)).toHaveLength(slides.length);
});

it('a YouTube video is framed by its id only, and the certificate’s record stays as it is', () => {
  const video = { mediaType: 'youtube', url: 'https://youtu.be/a1B2c3D4e-_?t=42', embedURL: 'https://forged.test' };
  const nothing = { mediaType: 'youtube', url: 'https://forged.test' };

  const [slide, ...others] = slidesOf(Object.freeze(video), nothing);

  expect(slide?.url).toMatch(/\/embed\/a1B2c3D4e-_$/);
  expect(slide?.preview).toMatch(/\/vi\/a1B2c3D4e-_\/0\.jpg$/);
  expect(others).toEqual([]);
});

it('an unknown medium leaves the others', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();

  expect(slidesOf({ mediaType: 'audio', type: 'product', url: 'song.mp3' }, photo)).toHaveLength(1);
  expect(warn).toHaveBeenCalledOnce();
});
