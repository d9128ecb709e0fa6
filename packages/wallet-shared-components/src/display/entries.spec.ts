import { expect, it } from 'vitest';
import { doubtfulProseOf, mediasOf, proseOf } from './entries';

it.each([
  [
    'Word',
    '<!--[if gte mso 9]><xml>1 > 0</xml><![endif]-->\n<style>\n<!--\n p {margin:0cm}\n-->\n</style >Watch',
    '\nWatch',
  ],
  ['a list from Word', '<![if !supportLists]>1. <![endif]>Watch<?xml:namespace prefix = o />', '1. Watch'],
  ['Notes', '<STYLE type="text/css">p.p1 {color: red}</STYLE><p class="p1">Watch</p>', '<p class="p1">Watch</p>'],
  ['a whole page', '<title>Shop</title><script>"</b>"</script>Watch', 'Watch'],
  [
    'a browser’s own styles',
    `<p lang="en" style="font: 'A'"><b style='color:red'><i style=top:0>Watch`,
    '<p lang="en" ><b ><i >Watch',
  ],
  [
    'a shop that has decoded the quotes',
    '<a style="font: "A", serif" href="/b">Watch',
    '<a A", serif" href="/b">Watch',
  ],
  ['comments that end at once', '<!-->A<!--->B<!-- --!>C', 'ABC'],
  ['a comment without an end', 'Watch<!-- <p>Strap</p>', 'Watch'],
  ['a style without an end', 'Watch<style>p {} </styles> Strap', 'Watch'],
  ['signs that are no markup', 'R&D <3 <stylish> 1 < 2 -->', 'R&D <3 <stylish> 1 < 2 -->'],
])('of a text from %s only what a page would show is read', (_, written, read) => {
  expect(proseOf(written)).toBe(read);
  expect(doubtfulProseOf(written)).toBe(read);
});

it.each(['<!--', '<!-', '<style>', '<style', '<style></style', '<a style="', "<a style=' "])(
  'a text full of %j is read at once',
  (beginning) => {
    const start = performance.now();
    proseOf(`Watch${beginning.repeat(500_000)}`);
    expect(performance.now() - start).toBeLessThan(5000); // if each looked for its end, it would take hours
  },
);

it('a picture without a scheme is one at https:', () => {
  const url = '//brand.example/watch.webp';
  const read = mediasOf([{ url, thumbnail: url, preview: '/watch.webp' }, { url: 'http://brand.example' }]);

  const whole = 'https://brand.example/watch.webp';
  expect(read).toEqual([{ url: whole, thumbnail: whole, preview: '/watch.webp' }, { url: 'http://brand.example' }]);
});
