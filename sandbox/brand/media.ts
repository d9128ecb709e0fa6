/*
 * Answers requests for files in the `media` folder. The extension decides the content type and
 * whether the file is served at all; only SVGs are turned into text and rewritten from the query
 * before they are sent.
 */
import { readFile } from 'node:fs/promises';
import { basename, extname, join } from 'node:path';
import { Service } from '../server.ts';

const folder = join(import.meta.dirname, 'media');
const types: Record<string, string> = {
  '.json': 'application/json',
  '.glb': 'model/gltf-binary',
  '.mp4': 'video/mp4',
  '.svg': 'image/svg+xml',
  '.webp': 'image/webp',
};

/**
 * Serves pictures, videos and 3D models. Query parameters replace an SVG's colours, name and initials:
 * `watch.svg?main=navy`, `logo.svg?name=Copper Fox`.
 */
export const mediaHost = (): Service =>
  new Service().on('GET', '/:file', async ({ params, query }) => {
    const file = basename(params['file']!);
    const type = types[extname(file)];
    // An unlisted extension skips the read, and a failed read becomes `undefined`; both end in the
    // 404 below.
    const content = type && (await readFile(join(folder, file)).catch(() => undefined));
    if (!content) return Response.json('There is no such file', { status: 404 });
    const headers = { 'content-type': type, 'cache-control': 'max-age=3600' };
    // Other formats leave here as raw bytes, since decoding them as text would corrupt them.
    if (extname(file) !== '.svg') return new Response(new Uint8Array(content), { headers });
    let drawing = content.toString();
    for (const [changed, value] of query) {
      // The drawing is XML, so `&` has to be an entity. The replacements below are functions
      // because a `$` in a plain replacement string has a special meaning.
      const text = (changed === 'name' ? value.toUpperCase() : value).replaceAll('&', '&amp;');
      if (changed === 'name') drawing = drawing.replaceAll('HALDEN &amp; ROE', () => text);
      else if (changed === 'initials') drawing = drawing.replaceAll('H&amp;R', () => text);
      else drawing = drawing.replace(new RegExp(`--${changed}: [^;]+`), () => `--${changed}: ${text}`);
    }
    return new Response(drawing, { headers });
  });
