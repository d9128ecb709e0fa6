import { expect, it } from 'vitest';
import { extractYoutubeId, getYoutubeMedia } from './youtube';

const id = 'a1B2c3D4e-_';

it.each([
  [`https://youtu.be/${id}?t=42`, id],
  [`https://m.youtube.com/watch?v=${id}&t=42`, id],
  [`https://www.youtube.com/watch?app=desktop&v=${id}`, id],
  [`https://www.youtube.com/embed/${id}`, id],
  [`youtube.com/v/${id}`, id],
  [`https://www.youtube.com/ytscreeningroom?v=${id}`, id],
  [`https://www.youtube.com/sandalsResorts#p/c/54B8C800269D7C1B/0/${id}`, id],
  [`https://www.youtube.com/watch?v=${id}#t=42`, `${id}#`],
  [`https://www.youtube.com/user/brand#p/u/1/${id}`, id.slice(1)],
  [`https://www.YouTube.com/watch?v=${id}`, undefined],
  [`https://www.youtube.com/watch?t=42&v=${id}`, undefined],
  [`https://www.youtube.com/shorts/${id}`, undefined],
  ['https://youtu.be/tooShort', undefined],
  [undefined, undefined],
])('the video id of %s is %s', (url, expected) => {
  expect(extractYoutubeId(url)).toBe(expected);
});

it('completes a record in place, with addresses that a time mark does not break', () => {
  const link = { url: `https://www.youtube.com/watch?v=${id}#t=42` };
  expect(getYoutubeMedia(link)).toBe(link);
  expect(link).toMatchObject({
    thumbnail: `https://img.youtube.com/vi/${id}/0.jpg`,
    embedURL: `https://www.youtube.com/embed/${id}`,
  });
});

it('keeps a forged id inside the player’s path', () => {
  const { embedURL } = getYoutubeMedia({ url: String.raw`https://youtu.be/..\redirect` })!;
  expect(new URL(embedURL).pathname).toMatch(/^\/embed\//);
});
