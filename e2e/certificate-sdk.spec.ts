import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';
import { expect } from 'vitest';
import { journey } from './journey.ts';

/** The SDK bundle's global inside the page. */
declare const sdk: typeof import('@zerlin/zerlinjs');

journey('The certificate SDK works in any web page', async ({ browser, sandbox }) => {
  const entry = fileURLToPath(import.meta.resolve('@zerlin/zerlinjs'));
  const { outputFiles } = await build({ entryPoints: [entry], bundle: true, globalName: 'sdk', write: false });
  const page = await browser.newPage();
  await page.goto(`${sandbox.url}/sandbox/contracts/contractAddresses/newsokol.json`); // any page of that origin
  await page.addScriptTag({ content: outputFiles[0]!.text });

  const brand = await sandbox.brand('testnet');
  const watch = await brand.mint();
  const seen = await page.evaluate(async ({ id, passphrase }) => {
    const { methods } = (await new sdk.Zerlin().init('testnet')).fromRandomMnemonic();
    const { content } = await methods.getCertificate(id, passphrase);
    await methods.requestCertificateOwnership(id, passphrase);
    return { isAuthentic: content?.isAuthentic, isOwner: (await methods.ownerOf(id)).isOwner };
  }, watch);

  expect(seen).toEqual({ isAuthentic: true, isOwner: true });
});
