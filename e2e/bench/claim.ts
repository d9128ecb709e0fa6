import type { Page } from 'playwright-core';
import { seen } from '../sight.ts';
import { look } from './look.ts';
import { openByLink, readWithSdk } from './passport.ts';
import { bestOfThree, type Row } from './row.ts';
import type { Stage } from './stage.ts';

export async function claim(stage: Stage): Promise<Row[]> {
  const { bare, inApp } = await bestOfThree(async () => ({
    bare: await claimWithSdk(stage),
    inApp: await claimInApp(stage),
  }));
  const against = { what: 'the SDK’s bare claim', measured: bare };
  return [{ what: 'Slide → congratulation', measured: inApp, unit: 'ms', against, atMost: 1.2 }];
}

async function claimWithSdk({ brand, bareWallet }: Stage): Promise<number> {
  const certificate = await brand.mint();
  const wallet = await bareWallet();
  await readWithSdk(wallet, certificate); // fills the SDK's caches, as the passport does in the app
  return wallet.evaluate(async ({ methods }, { id, passphrase }) => {
    const start = Date.now();
    await methods.requestCertificateOwnership(id, passphrase);
    return Date.now() - start;
  }, certificate);
}

async function claimInApp({ brand, runningWallet }: Stage): Promise<number> {
  const phone = await runningWallet();
  await openByLink(phone, await brand.mint());
  const slidAt = await slide(phone.page);
  return (await seen(phone.page, { selector: 'ion-modal h2', text: 'Congratulation' })) - slidAt;
}

/** Returns the time of the move that ends the slide. */
async function slide(page: Page): Promise<number> {
  const knob = page.locator(look.knob);
  await knob.hover();
  const { y, height } = (await knob.boundingBox())!;
  await page.mouse.down();
  const slidAt = Date.now();
  await page.mouse.move(page.viewportSize()!.width - 1, y + height / 2);
  await page.mouse.up();
  return slidAt;
}
