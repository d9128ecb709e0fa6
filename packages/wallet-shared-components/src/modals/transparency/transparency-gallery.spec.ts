import { expect, it } from 'vitest';
import { transparencyGallery } from './transparency-gallery';

const [a, b] = ['a', 'b'].map((url) => ({ mediaType: 'picture', type: 'transparencyPicture', url }));
const film = { mediaType: 'youtube', url: 'https://youtu.be/a1B2c3D4e5F' };
const others = [
  { mediaType: 'picture', type: 'product', url: 'product' },
  { mediaType: 'picture', type: 'transparencyPicture' },
  { type: 'icon', url: 'icon' },
  { mediaType: 'video' },
];

it.each([
  ['one picture and one film', { medias: [a!, film] }, ['a']],
  ['two pictures and one film', { medias: [a!, film, b!] }, ['a', 'b', film.url]],
  ['own pictures', { pictures: ['own', 'second'] }, ['own', 'second']],
  ['an own picture before another', { pictures: ['own'], medias: [...others, a!] }, ['own', 'a']],
  ['a film alone', { medias: [film] }, []],
])('an item with %s', (_, item, urls) => {
  expect(transparencyGallery(item).map(({ url }) => url)).toEqual(urls);
});
