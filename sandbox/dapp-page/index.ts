/*
 * Serves an HTML page and its script. The page is read from disk at each request, while the script
 * is bundled at the first request for it and then reused.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { build } from 'esbuild';
import { Service } from '../server.ts';

const here = import.meta.dirname;

async function bundle(): Promise<string> {
  const entryPoints = [join(here, 'page.ts')];
  // Replaces `global` with `window`, since browsers lack the Node name that some bundled packages
  // may use.
  const { outputFiles } = await build({
    entryPoints,
    bundle: true,
    format: 'esm',
    define: { global: 'window' },
    write: false,
  });
  return outputFiles[0]!.text;
}

/** A dApp to connect to the wallet by hand, with the library that today's dApps use. */
export function dappPage(): Service {
  let script: Promise<string> | undefined;
  const reply = (body: string, type: string) => new Response(body, { headers: { 'content-type': type } });
  return new Service()
    .on('GET', '/', async () => reply(await readFile(join(here, 'page.html'), 'utf8'), 'text/html; charset=utf-8'))
    .on('GET', '/page.js', async () => reply(await (script ??= bundle()), 'text/javascript'));
}
