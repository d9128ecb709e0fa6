import { setTimeout } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { seen } from '../sight.ts';
import { look } from './look.ts';
import { openByLink, readWithSdk, usedWallet } from './passport.ts';
import type { Row } from './row.ts';
import type { Stage } from './stage.ts';

/** How long the finger takes for the slide, in ms. */
const slideTime = 500;

export async function claim(stage: Stage): Promise<() => Promise<Row[]>> {
  return async () => {
    const against = { what: 'the SDK’s bare claim', measured: await claimWithSdk(stage) };
    return [{ what: 'Slide → congratulation', measured: await claimInApp(stage), unit: 'ms', against, atMost: 1 }];
  };
}

async function claimWithSdk(stage: Stage): Promise<number> {
  const certificate = await stage.brand.mint();
  const wallet = await stage.bareWallet();
  await readWithSdk(wallet, certificate); // fills the SDK's caches, as the passport does in the app
  return wallet.evaluate(async ({ methods }, { id, passphrase }) => {
    const start = Date.now();
    await methods.requestCertificateOwnership(id, passphrase);
    return Date.now() - start;
  }, certificate);
}

async function claimInApp(stage: Stage): Promise<number> {
  const phone = await usedWallet(stage);
  await openByLink(phone, await stage.brand.mint());
  const { slidAt, congratulatedAt } = await slideToClaim(phone.page);
  return congratulatedAt - slidAt;
}

export async function slideToClaim(page: Page) {
  const slidAt = await slide(page);
  return { slidAt, congratulatedAt: await seen(page, { selector: 'ion-modal h2', text: 'Congratulation' }) };
}

/** Returns the time of the move that ends the slide. */
export async function slide(page: Page): Promise<number> {
  const knob = page.locator(look.knob);
  await knob.hover();
  const { x, y, width, height } = (await knob.boundingBox())!;
  const start = x + width / 2;
  const way = page.viewportSize()!.width - 1 - start;
  const moveTo = (part: number): Promise<void> => page.mouse.move(start + part * way, y + height / 2);
  const steps = 10;
  await page.mouse.down();
  for (let step = 1; step <= steps; step++) {
    await setTimeout(slideTime / steps);
    if (step < steps) await moveTo((step / steps) * 0.7); // the last one crosses the end
  }
  const slidAt = Date.now();
  await moveTo(1);
  await page.mouse.up();
  return slidAt;
}
