// Draws the icon font and its style sheet from the list of glyphs.
import { writeFileSync } from 'node:fs';
import { makeFont } from '../packages/zerlin-icons/src/font.ts';

for (const [name, content] of Object.entries(await makeFont())) {
  writeFileSync(`packages/zerlin-icons/font/${name}`, content);
}
