import angular from '@analogjs/vite-plugin-angular';
import type { Network } from '@zerlin/deployment';
import type { Certificate } from '@zerlin/sandbox';
import { extname, join } from 'node:path';
import type { Page } from 'playwright-core';
import { build, type Rolldown } from 'vite';

const root = join(import.meta.dirname, 'web-wallet-page');
const contentTypes: Record<string, string> = { '.css': 'text/css', '.html': 'text/html', '.js': 'text/javascript' };

/** The bundled page, by path. */
type Bundle = Map<string, string | Uint8Array>;

/** Bundles the page that shows the web wallet. No build of the wallet holds it. */
export async function bundleWebWallet(): Promise<Bundle> {
  const { output } = (await build({
    root,
    configFile: false,
    logLevel: 'error',
    plugins: [angular({ tsconfig: join(root, 'tsconfig.json'), fastCompile: true })],
    build: {
      write: false,
      minify: false,
      assetsDir: 'web-wallet', // `assets` are the wallet's
      rolldownOptions: { input: join(root, 'web-wallet.html') },
    },
  })) as Rolldown.RolldownOutput;
  return new Map(output.map((file) => [`/${file.fileName}`, 'code' in file ? file.code : file.source]));
}

export interface Visit extends Pick<Certificate, 'id'> {
  network: Network;
  passphrase?: string;
  /** The recovery phrase of the visitor's wallet. By default it is a new one. */
  phrase?: string;
  /** A CSS colour, for the background of the modals. */
  modalColour?: string;
}

/** Opens the page at the origin of the built wallet, which serves its texts, its pictures and the sandbox. */
export async function openWebWallet(page: Page, origin: string, bundle: Bundle, visit: Visit): Promise<void> {
  await page.route(`${origin}/**`, (route) => {
    const path = new URL(route.request().url()).pathname;
    const file = bundle.get(path);
    if (file === undefined) return route.fallback();
    return route.fulfill({ body: Buffer.from(file), contentType: contentTypes[extname(path)] });
  });
  const address = new URL('/web-wallet.html', origin);
  for (const [name, value] of Object.entries(visit)) address.searchParams.set(name, String(value));
  await page.goto(address.href);
}
