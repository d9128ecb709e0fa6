import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { makeFont } from './font.ts';

it('the font, its style sheet and its class names are those of the glyph list', async () => {
  const folder = new URL('../font/', import.meta.url);
  const outdated = Object.entries(await makeFont()).filter(
    ([name, content]) => !readFileSync(new URL(name, folder)).equals(Buffer.from(content)),
  );
  expect(
    outdated.map(([name]) => name),
    'Run "npm run icons"',
  ).toEqual([]);
});
