/*
 * Serves a small web page from a folder beside this module. The HTML and CSS are read from disk at
 * each request, so edits show on reload, while the script is built once per service and then kept.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { build } from 'esbuild';
import { Service } from './server.ts';

/** Serves a folder's `page.html`, `page.css` and `app.ts`, which is bundled at the first request for `app.js`. */
export function webApp(folder: string): Service {
  const read = (file: string): Promise<string> => readFile(join(import.meta.dirname, folder, file), 'utf8');
  const bundle = async (): Promise<string> => {
    const entryPoints = [join(import.meta.dirname, folder, 'app.ts')];
    // With write off, esbuild hands back the bundle in memory and leaves no file.
    const { outputFiles } = await build({ entryPoints, bundle: true, format: 'esm', minify: true, write: false });
    return outputFiles[0]!.text;
  };
  // Holds the promise, not the text, so requests that arrive during the build wait for the same
  // one.
  let script: Promise<string> | undefined;
  return new Service()
    .on('GET', '/', async () => reply('text/html; charset=utf-8', await read('page.html')))
    .on('GET', '/page.css', async () => reply('text/css', await read('page.css')))
    .on('GET', '/app.js', async () => reply('text/javascript', await (script ??= bundle())));
}

const reply = (type: string, body: string): Response => new Response(body, { headers: { 'content-type': type } });
