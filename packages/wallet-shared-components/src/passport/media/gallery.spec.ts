import { expect, it } from 'vitest';
import type { CertificateDisplay } from '../../display';
import { galleryOf } from './gallery';

const model = { preview: { url: 'model.png', order: 3 }, asset: { url: 'model.glb' } };
const video = { preview: { url: 'film.png', order: 5 }, video: { url: 'film.mp4' } };
const youtube = { mediaType: 'youtube', url: 'https://youtu.be/a1B2c3D4e5F', order: 2 };

it('interleaves all kinds by their order, and leaves out a YouTube entry without an id', () => {
  const { items } = galleryOf({
    pictures: [{ url: 'first.png', order: 1 }, { url: 'last.png', order: 9 }, 'plain.png'],
    medias: [{ mediaType: 'youtube', url: 'https://brand.example/film' }, youtube],
    threeDimensionalMedias: [model],
    videoMedias: [video],
    arMedias: [{ asset: { url: 'bare.usdz' } }, { preview: { url: 'room.png', order: 7 } }],
  });
  expect(items.map(({ url }) => url)).toEqual([
    'plain.png',
    'first.png',
    'https://www.youtube.com/embed/a1B2c3D4e5F',
    'model.glb',
    'film.mp4',
    'room.png',
    'last.png',
  ]);
});

it.each<[string, Partial<CertificateDisplay>, string | undefined, boolean]>([
  ['one picture', { pictures: ['a.png'] }, 'picture', false],
  ['a picture and a model', { pictures: ['a.png'], threeDimensionalMedias: [model] }, 'picture', true],
  ['a model and a video', { threeDimensionalMedias: [model], videoMedias: [video] }, '3dModel', true],
  ['half of a video pair', { videoMedias: [{ preview: video.preview }] }, 'video', false],
  ['a YouTube video', { medias: [youtube] }, undefined, false],
])('with %s: what is shown first, and whether there is a choice', (_, record, kind, hasChoice) => {
  const gallery = galleryOf(record);
  expect([gallery.initial?.kind, gallery.hasChoice]).toEqual([kind, hasChoice]);
});
