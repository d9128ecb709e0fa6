/*
 * Has a new wallet, made inside an otherwise empty page, read a minted certificate and then claim
 * it.
 */
import { expect } from 'vitest';
import { journey } from './journey.ts';
import { loadSdk } from './sdk-in-page.ts';

journey('The certificate SDK works in any web page', async ({ browser, sandbox }) => {
  const page = await browser.newPage();
  await loadSdk(page, sandbox.url);

  const brand = await sandbox.brand('testnet');
  const watch = await brand.mint();
  // This function runs in the page and can't reach the variables around it, so the watch is passed
  // in and only plain values return.
  const seen = await page.evaluate(async ({ id, passphrase }) => {
    const { methods } = (await new sdk.Zerlin().init('testnet')).fromRandomMnemonic();
    const { content } = await methods.getCertificate(id, passphrase);
    await methods.requestCertificateOwnership(id, passphrase);
    return { isAuthentic: content?.isAuthentic, isOwner: (await methods.ownerOf(id)).isOwner };
  }, watch);

  expect(seen).toEqual({ isAuthentic: true, isOwner: true });
});
