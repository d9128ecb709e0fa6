import { expect, it } from 'vitest';
import { ignoreStrayTaps } from './ignore-stray-taps';

interface Tap {
  on: string;
  after: number;
  at?: number;
  by?: string;
}

it.for<[string, Tap, string[]]>([
  ['the same key', { on: 'key', after: 100 }, ['key', 'key']],
  ['what has come under the finger', { on: 'below', after: 100 }, ['key']],
  ['what was there long enough to be seen', { on: 'below', after: 500 }, ['key', 'below']],
  ['what lies elsewhere', { on: 'below', after: 100, at: 200 }, ['key', 'below']],
  ['what a mouse points at', { on: 'below', after: 100, by: 'mouse' }, ['key', 'below']],
])('after a tap, one on %s', ([, { on, after, at = 0, by = 'touch' }, expected]) => {
  const page = document.implementation.createHTMLDocument();
  page.body.innerHTML = '<button id="key">1</button><button id="below">Remove</button>';
  const pressed: string[] = [];
  for (const button of page.querySelectorAll('button')) button.addEventListener('click', () => pressed.push(button.id));
  ignoreStrayTaps(page);
  const tap = (id: string, timeStamp: number, clientX: number, pointerType: string): void => {
    const click = Object.assign(new MouseEvent('click', { bubbles: true, clientX }), { pointerType });
    page.getElementById(id)!.dispatchEvent(Object.defineProperty(click, 'timeStamp', { value: timeStamp }));
  };

  tap('key', 1000, 0, 'touch');
  tap(on, 1000 + after, at, by);

  expect(pressed).toEqual(expected);
});
