import { expect, it } from 'vitest';
import { followTranslation } from './translated-page';

const settled = () => new Promise((resolve) => setTimeout(resolve));

it.each<[how: string, (text: Text, translation: HTMLElement) => void]>([
  ['in one step', (text, translation) => text.replaceWith(translation)],
  ['before it is removed', (text, translation) => (text.before(translation), text.remove())],
])('A text that a browser has translated (%s) can still change', async (_, replace) => {
  document.body.innerHTML = '<p>Authentic</p>';
  const text = document.querySelector('p')!.firstChild as Text;
  followTranslation();
  const translation = document.createElement('font');
  translation.textContent = 'Origineel';
  replace(text, translation);
  await settled();
  expect(document.body.textContent).toBe('Origineel');

  text.data = 'Not verified';
  await settled();
  expect(document.body.textContent).toBe('Not verified');
});
