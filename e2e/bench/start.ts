import { newOwner } from '../device-content.ts';
import { seen } from '../sight.ts';
import { look } from './look.ts';
import type { Row } from './row.ts';
import type { Stage } from './stage.ts';

/** The user opens the app again and sees the own collection. */
export async function start(stage: Stage): Promise<() => Promise<Row[]>> {
  const owner = newOwner();
  await stage.brand.mintAll(Array.from({ length: 10 }, () => ({ owner: owner.address })));
  await (await stage.sandbox.brand('mainnet', 'unapproved')).mint({ owner: owner.address });

  return async () => {
    const { page } = await stage.runningWallet({ owner });
    const openedAt = Date.now();
    await page.goto(stage.url, { waitUntil: 'commit' });
    const firstPage = (await seen(page, { selector: 'ion-tab-button', text: 'Settings' })) - openedAt;
    const collection = (await seen(page, { selector: look.brandTile, count: 2 })) - openedAt;
    return [
      { what: 'App opened → first page', measured: firstPage, unit: 'ms' },
      { what: 'App opened → own collection', measured: collection, unit: 'ms' },
    ];
  };
}
