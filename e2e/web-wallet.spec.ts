import type { Sandbox } from '@zerlin/sandbox';
import type { Browser, Locator, Page } from 'playwright-core';
import { expect } from 'vitest';
import { journey } from './journey.ts';
import type { WalletServer } from './server.ts';
import { otherPhrase, otherWallet } from './wallet.ts';
import { bundleWebWallet, openWebWallet, type Visit } from './web-wallet.ts';

const bundling = bundleWebWallet();

async function visit(browser: Browser, { url }: WalletServer, certificate: Omit<Visit, 'network'>): Promise<Page> {
  const context = await browser.newContext({
    viewport: { width: 390, height: 844 },
    permissions: ['clipboard-read', 'clipboard-write', 'local-network-access'],
  });
  const page = await context.newPage();
  page.setDefaultTimeout(20_000);
  await openWebWallet(page, url, await bundling, { network: 'testnet', ...certificate });
  return page;
}

const tap = (page: Page, name: string): Promise<void> => page.getByRole('button', { name }).last().click();
const see = (page: Page, text: string): Promise<void> => page.getByText(text).first().waitFor();

/** Closes the topmost modal. */
async function close(page: Page): Promise<void> {
  const modals = page.locator('ion-modal');
  const open = await modals.count();
  await tap(page, 'Close');
  await expect.poll(() => modals.count()).toBe(open - 1);
}

/** Shares the link that the modal shows, and returns what the clipboard then holds. */
async function copyLink(page: Page, button: string): Promise<string> {
  await page.locator('angular-qr-code').waitFor();
  await page.locator('ion-modal').getByRole('button', { name: button }).click();
  await see(page, 'The link has been successfully copied to your clipboard');
  return page.evaluate(() => navigator.clipboard.readText());
}

/** Whether what is white in the element stands on something dark. */
async function showsWhite(element: Locator): Promise<boolean> {
  const picture = await element.screenshot();
  const [darkest, lightest] = await element.page().evaluate(async (png) => {
    const bytes = Uint8Array.from(atob(png), (letter) => letter.charCodeAt(0));
    const bitmap = await createImageBitmap(new Blob([bytes]));
    const canvas = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d')!;
    canvas.drawImage(bitmap, 0, 0);
    const greens = canvas.getImageData(0, 0, bitmap.width, bitmap.height).data.filter((_, index) => index % 4 === 1);
    return [Math.min(...greens), Math.max(...greens)];
  }, picture.toString('base64'));
  return darkest! < 60 && lightest! > 200;
}

const ownerOf = async (sandbox: Sandbox, id: number): Promise<unknown> =>
  (await sandbox.chain('testnet')).read('smartAsset', 'ownerOf', [id]);

journey('A visitor of the web wallet claims the certificate of a link', async ({ browser, sandbox, server }) => {
  const { mint, products } = await sandbox.brand('testnet');
  const [item] = products.watch.transparencyItems;
  const trap = { type: 'website', title: 'Trap', url: 'java\nscript:alert(1)' };
  const transparencyItems = [{ ...item, externalContents: [...item!.externalContents!, trap] }];
  const watch = await mint({ content: { ...products.watch, transparencyItems } });
  const { front } = await sandbox.chain('testnet');
  const page = await visit(browser, server, { ...watch, phrase: otherPhrase });

  await tap(page, 'Authenticity');
  await see(page, 'Authentic NFT');
  await close(page);
  await tap(page, 'Transparency');
  await tap(page, 'Recycled steel');
  const opened = page.context().waitForEvent('page');
  await tap(page, 'Visit the steelworks');
  await (await opened).close();
  expect(await page.getByText('Trap').count()).toBe(0);
  await close(page);
  await close(page);

  await tap(page, 'Transfer');
  await see(page, 'Only the owner can do this');
  await tap(page, 'Link my wallet');
  await see(page, 'links a wallet');

  front.fail('eth_sendRawTransaction', 500);
  await tap(page, 'Get ownership');
  await see(page, "That didn't work");
  await close(page);
  front.heal();
  front.forget();
  await page.getByRole('button', { name: 'Get ownership' }).dblclick();
  await see(page, 'This NFT is now yours.');
  expect(await ownerOf(sandbox, watch.id)).toBe(otherWallet);
  expect(front.asked('eth_sendRawTransaction')).toHaveLength(1);
  await page.context().close();
});

journey('An owner answers an event, proves the ownership and passes it on', async ({ browser, sandbox, server }) => {
  const { event, mint } = await sandbox.brand('testnet');
  const watch = await mint({ owner: otherWallet });
  await event(watch);
  const page = await visit(browser, server, { id: watch.id, phrase: otherPhrase, modalColour: 'white' });

  await tap(page, 'History');
  await tap(page, 'Accept');
  await page.getByRole('button', { name: 'Accept' }).waitFor({ state: 'detached' });
  const pending = (await sandbox.chain('testnet')).read('eventZerlin', 'pendingEventsLength', [watch.id]);
  expect(Number(await pending)).toBe(0);
  await close(page);
  await tap(page, 'History');
  await see(page, 'Serviced in the workshop');
  expect(await page.getByRole('button', { name: 'Accept' }).count()).toBe(0);
  await close(page);

  await tap(page, 'My passport');
  const modal = page.locator('lib-certificate-card-modal');
  for (const white of [
    modal.getByRole('button', { name: 'Close' }),
    modal.getByRole('img', { name: 'Halden & Roe' }),
    modal.getByRole('button', { name: 'Turn the card over' }),
  ]) {
    await expect.poll(() => showsWhite(white)).toBe(true);
  }
  await tap(page, 'Generate proof of ownership');
  expect(await copyLink(page, 'Prove')).toMatch(new RegExp(`^https://testnet.localhost/proof/${watch.id},`));
  await close(page);

  await tap(page, 'Transfer');
  const link = await copyLink(page, 'Send to the new owner');
  // As in a frame without the right to the clipboard.
  await page.evaluate(async () => {
    await navigator.clipboard.writeText('');
    navigator.clipboard.writeText = () => Promise.reject(new Error('Not allowed'));
  });
  await page.locator('ion-modal').getByRole('button', { name: 'Send to the new owner' }).click();
  await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toBe(link);

  const friend = await visit(browser, server, { id: watch.id, passphrase: link.split(',')[1]! });
  await tap(friend, 'Get ownership');
  await see(friend, 'This NFT is now yours.');
  expect(await ownerOf(sandbox, watch.id)).not.toBe(otherWallet);
  await page.context().close();
  await friend.context().close();
});
