import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';
import type { Page } from 'playwright-core';

declare global {
  /** The certificate SDK, inside a page that `loadSdk` has prepared. */
  const sdk: typeof import('@zerlin/zerlinjs');
}

/** Opens a page that holds nothing but the SDK, at an origin that serves `/sandbox/…`. */
export async function loadSdk(page: Page, origin: string): Promise<void> {
  const entry = fileURLToPath(import.meta.resolve('@zerlin/zerlinjs'));
  const { outputFiles } = await build({ entryPoints: [entry], bundle: true, globalName: 'sdk', write: false });
  await page.goto(`${origin}/sandbox/contracts/contractAddresses/newsokol.json`); // any page of that origin
  await page.addScriptTag({ content: outputFiles[0]!.text });
}
