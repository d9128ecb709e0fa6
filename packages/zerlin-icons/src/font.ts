import { readFileSync } from 'node:fs';
import { Readable } from 'node:stream';
import { text } from 'node:stream/consumers';
import svg2ttf from 'svg2ttf';
import { SVGIcons2SVGFontStream } from 'svgicons2svgfont';
import ttf2eot from 'ttf2eot';
import ttf2woff from 'ttf2woff';
import { glyphs, type Layer } from './glyphs.ts';

/** The licenses of the sets that the icons come from. */
const notices = readFileSync(new URL('../font/LICENSE.txt', import.meta.url), 'utf8');

const firstCodePoint = 0xe900;

/** The icons of the first screen and of a passport, which have a small font file of their own. */
const firstIcons = [
  'cancel',
  'certificate-zerlin',
  'certificate-zerlin-red',
  'chat',
  'chat-actif',
  'chevron-left',
  'chevron-right',
  'ethereum',
  'exchange',
  'extend',
  'history',
  'link',
  'nft',
  'nft-actif',
  'not-owner',
  'owner',
  'plus',
  'scan',
  'settings',
  'settings-actif',
  'transfer-ownership',
  'transparency',
  'unread',
];

interface FontLayer extends Partial<Layer> {
  icon: string;
  drawing: string;
  selector: string;
  codePoint: number;
}

/** All layers of all glyphs, numbered from the first code point on. */
const fontLayers: readonly FontLayer[] = Object.entries(glyphs)
  .flatMap(([name, glyph]) => {
    const layers: Partial<Layer>[] = typeof glyph === 'string' ? [{ drawing: glyph }] : glyph;
    return layers.map((layer, index) => ({
      icon: name,
      drawing: '',
      ...layer,
      selector: `.icon-${name}${layers.length > 1 ? ` .path${index + 1}` : ''}`,
    }));
  })
  .map((layer, index) => ({ ...layer, codePoint: firstCodePoint + index }));

const firstLayers = fontLayers.filter(({ icon }) => firstIcons.includes(icon));

/** Draws the font and its style sheet; the same glyphs give the same bytes. */
export async function makeFont(): Promise<Record<string, string | Uint8Array>> {
  const svg = await drawSvgFont(fontLayers);
  const ttf = svg2ttf(svg, { ts: 0 }).buffer;
  return {
    'icomoon-first.woff': ttf2woff(svg2ttf(await drawSvgFont(firstLayers), { ts: 0 }).buffer),
    'icomoon.eot': ttf2eot(ttf),
    'icomoon.svg': svg,
    'icomoon.ttf': ttf,
    'icomoon.woff': ttf2woff(ttf),
    'icons.css': styleSheet(),
    'icons.ts': classNames(),
  };
}

function drawSvgFont(layers: readonly FontLayer[]): Promise<string> {
  const font = new SVGIcons2SVGFontStream({
    fontName: 'icomoon',
    fontHeight: 1024,
    descent: 64,
    normalize: true,
    round: 1,
    metadata: notices, // each of the four files carries them, wherever it is copied to
  });
  for (const { drawing, selector, codePoint } of layers) {
    const icon = Readable.from([`<svg viewBox="0 0 256 256">${drawing}</svg>`]);
    const metadata = { name: selector.slice('.icon-'.length), unicode: [String.fromCodePoint(codePoint)] };
    font.write(Object.assign(icon, { metadata }));
  }
  return text(font.end());
}

function styleSheet(): string {
  const rules = fontLayers.map(({ selector, codePoint, color, opacity }) => {
    const style = [
      `content: '\\${codePoint.toString(16)}';`,
      ...(color ? [`color: ${color};`] : []),
      ...(opacity ? [`opacity: ${opacity};`] : []),
    ];
    return `${selector}::before {\n  ${style.join('\n  ')}\n}\n`;
  });
  return [fontFace, ...rules].join('\n');
}

function classNames(): string {
  const names = Object.keys(glyphs).map((name) => `\n  | 'icon-${name}'`);
  const counts = Object.entries(glyphs)
    .filter(([, glyph]) => glyph.length > 1 && typeof glyph !== 'string')
    .map(([name, glyph]) => `  'icon-${name}': ${glyph.length},\n`);
  return `// Made from glyphs.ts by \`npm run icons\`.
export type IconClass =${names.join('')};

/** The glyphs that are drawn in several layers, each by a child element: \`path1\`, \`path2\` and so on. */
export const layerCounts: Partial<Record<string, number>> = {
${counts.join('')}};
`;
}

/** In lines of the length that Prettier asks for. */
const firstCharacters = firstLayers
  .map(({ codePoint }) => `U+${codePoint.toString(16)}`)
  .join(', ')
  .match(/\S.{0,114}(?= |$)/g)!
  .join('\n    ');

const fontFace = `/* Made from glyphs.ts by \`npm run icons\`. */
@font-face {
  font-family: 'icomoon';
  font-weight: normal;
  font-style: normal;
  font-display: block;
  src: url('icomoon.eot?aalu5a');
  src:
    url('icomoon.eot?aalu5a#iefix') format('embedded-opentype'),
    url('icomoon.woff?aalu5a') format('woff'),
    url('icomoon.ttf?aalu5a') format('truetype'),
    url('icomoon.svg?aalu5a#icomoon') format('svg');
}

/* The last face that has a character is used, and no other is downloaded for it. */
@font-face {
  font-family: 'icomoon';
  font-weight: normal;
  font-style: normal;
  font-display: block;
  src: url('icomoon-first.woff') format('woff');
  unicode-range:
    ${firstCharacters};
}

[class^='icon-'],
[class*=' icon-'] {
  speak: never;
  font-family: 'icomoon' !important;
  font-weight: normal;
  font-style: normal;
  font-variant: normal;
  line-height: 1;
  text-transform: none;
  -webkit-font-smoothing: antialiased;
  -moz-osx-font-smoothing: grayscale;
}

/* The layers of a glyph lie over each other. */
[class*='icon-'] > .path1 ~ [class^='path']::before {
  margin-left: -1em;
}
`;
