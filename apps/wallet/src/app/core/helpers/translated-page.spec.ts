import { beforeAll, expect, it } from 'vitest';
import { followTranslation } from './translated-page';

const settled = () => new Promise((resolve) => setTimeout(resolve));

beforeAll(followTranslation);

const words = 'Origineel';
function font(): HTMLElement {
  const [outer, inner] = [document.createElement('font'), document.createElement('font')];
  inner.append(words);
  outer.append(inner);
  return outer;
}

it.each<[browser: string, translate: (text: Text, icon: Element) => void]>([
  ['Chrome', (text) => text.replaceWith(font())],
  ['Chrome, in two steps', (text) => (text.before(font()), text.remove())],
  [
    'Safari',
    (text, icon) => {
      const button = text.parentElement!;
      text.remove();
      icon.remove();
      button.append(icon, words);
    },
  ],
  [
    'Firefox',
    (text, icon) => {
      const button = text.parentElement!;
      icon.remove();
      text.remove();
      text.data = words;
      button.append(icon, text);
    },
  ],
])('A text that a browser has translated can still change (%s)', async (_, translate) => {
  document.body.innerHTML = '<button><img>Authentic</button>';
  const [icon, text] = document.querySelector('button')!.childNodes as Iterable<ChildNode> as [Element, Text];

  for (const verdict of ['Not verified', 'Authentic']) {
    translate(text, icon);
    await settled();
    expect(document.body.textContent).toBe(words);

    text.data = verdict;
    await settled();
    expect(document.body.innerHTML).toBe(`<button><img>${verdict}</button>`);
  }
});
