import { expect, it } from 'vitest';
import { isOtherWebsite, isScriptAddress } from './script-address';

it.each([
  ['javascript:steal()', true],
  ['JaVaScRiPt:steal()', true],
  [' \u0001\njavascript:steal()', true],
  ['java\tscr\nipt:steal()', true],
  ['vbscript:steal', true],
  ['data:text/html,<script>steal()</script>', true],
  [['javascript:steal()'], true],
  ['https://brand.example/?next=javascript:', false],
  ['mailto:care@brand.example', false],
  ['brandapp://data:1', false],
  ['/sandbox/media/watch.svg', false],
  [undefined, false],
])('%j is a script address: %s', (address, expected) => {
  expect(isScriptAddress(address)).toBe(expected);
});

it.each([
  ['https://film.example/42', true],
  ['//film.example/42', true],
  ['/backup-words', false],
  [`//${location.host}/backup-words`, false],
  [`https://${location.host}/backup-words`, false],
  ['javascript:steal()', false],
  ['zerlin:message', false],
  ['https://', false],
])('%j is another website: %s', (address, expected) => {
  expect(isOtherWebsite(address)).toBe(expected);
});
