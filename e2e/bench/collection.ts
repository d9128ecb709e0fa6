import type { Phone } from '@zerlin/sandbox/phone';
import type { Page } from 'playwright-core';
import { newOwner } from '../device-content.ts';
import { seen } from '../sight.ts';
import { look } from './look.ts';
import type { Row } from './row.ts';
import type { Stage } from './stage.ts';

const many = 1000;
const { brandTile, productTile } = look;

export async function collection(stage: Stage): Promise<() => Promise<Row[]>> {
  const [openSmall, openLarge] = [await walletWith(stage, 10), await walletWith(stage, many)];
  const row = (visit: string, measured: number, ofFew: number): Row => ({
    what: `First tiles of a brand with 1,000 certificates, ${visit}`,
    measured,
    unit: 'ms',
    against: { what: 'with 10', measured: ofFew },
    atMost: 1.5,
  });

  return async () => {
    const [firstOfFew, secondOfFew] = await visitTwice(await openSmall());
    const phone = await openLarge();
    const [first, second] = await visitTwice(phone);
    return [
      row('first visit', first, firstOfFew),
      row('second visit, once the latest claims were shown', second, secondOfFew),
      { what: 'Longest task while scrolling to its end', measured: await scroll(phone.page), unit: 'ms', atMost: 200 },
    ];
  };
}

/** Returns a function that opens the wallet on a new phone. */
async function walletWith({ sandbox, brand, runningWallet }: Stage, count: number): Promise<() => Promise<Phone>> {
  const owner = newOwner();
  // A long list first has the earliest on top, and the latest once it knows the claim dates.
  const names = Array.from({ length: count }, (_, index) => (index < count - 900 ? 'Watch' : 'Watch, latest'));
  await brand.mintAll(names.map((name) => ({ owner: owner.address, content: { ...brand.products.watch, name } })));
  await (await sandbox.brand('mainnet', 'unapproved')).mint({ owner: owner.address }); // with one brand there is no collection
  return () => runningWallet({ owner });
}

/** Returns the milliseconds from each tap on the brand until two tiles show their product's name. */
async function visitTwice({ page }: Phone): Promise<[number, number]> {
  async function visit(): Promise<number> {
    const tile = page.locator(brandTile).first();
    await tile.tap({ trial: true }); // waits until it stands still
    const { x, y, width, height } = (await tile.boundingBox())!;
    const tappedAt = Date.now();
    await page.touchscreen.tap(x + width / 2, y + height / 2);
    return (await seen(page, { selector: productTile, text: 'Watch', count: 2 })) - tappedAt;
  }
  const first = await visit();
  await seen(page, { selector: productTile, text: 'Watch, latest', count: 2 });
  await page.goBack();
  await page.locator(productTile).first().waitFor({ state: 'detached' });
  return [first, await visit()];
}

/** Returns the milliseconds of the longest task. The browser reports none below 50. */
async function scroll(page: Page): Promise<number> {
  const tasks = await page.evaluateHandle(() => {
    const durations = [0];
    const observer = new PerformanceObserver((list) => durations.push(...list.getEntries().map((it) => it.duration)));
    observer.observe({ type: 'longtask' });
    return durations;
  });
  await page.mouse.move(200, 400);
  const tileCount = () => page.evaluate((selector) => document.querySelectorAll(selector).length, productTile);
  for (let turns = 0; (await tileCount()) < many; turns++) {
    if (turns > many * 2) throw new Error(`The list ends after ${await tileCount()} tiles`);
    await page.mouse.wheel(0, 800);
  }
  return Math.max(...(await tasks.jsonValue()));
}
