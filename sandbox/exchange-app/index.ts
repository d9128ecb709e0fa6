/*
 * Serves the exchange page, its stylesheet and its script. The two static files are read anew at
 * each request, but the script is bundled once and kept while the service lives.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { build } from 'esbuild';
import { Service } from '../server.ts';

/** The web app behind the wallet's exchange tab. The wallet opens it under a host name of its own. */
export function exchangeApp(): Service {
  // Holds the promise rather than the text, so requests that arrive during the build share it.
  let bundle: Promise<string> | undefined;
  return new Service()
    .on('GET', '/', async () => reply('text/html; charset=utf-8', await read('page.html')))
    .on('GET', '/page.css', async () => reply('text/css', await read('page.css')))
    .on('GET', '/app.js', async () => reply('text/javascript', await (bundle ??= bundleApp())));
}

async function bundleApp(): Promise<string> {
  const entryPoints = [join(import.meta.dirname, 'app.ts')];
  const { outputFiles } = await build({ entryPoints, bundle: true, format: 'esm', minify: true, write: false });
  return outputFiles[0]!.text;
}

const read = (file: string): Promise<string> => readFile(join(import.meta.dirname, file), 'utf8');

const reply = (type: string, body: string): Response => new Response(body, { headers: { 'content-type': type } });
