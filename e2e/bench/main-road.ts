import { join } from 'node:path';
import { newOwner } from '../device-content.ts';
import { seen } from '../sight.ts';
import { slide } from './claim.ts';
import { film } from './film.ts';
import { look, lookName } from './look.ts';
import { openStage } from './stage.ts';

/** Films how a user scans a code, sees the passport, claims the product and finds it in the collection. */
export async function filmMainRoad(): Promise<void> {
  await using stage = await openStage();
  const owner = newOwner('4711');
  for (const kind of ['labelled', 'unapproved'] as const) {
    await (await stage.sandbox.brand('mainnet', kind)).mint({ owner: owner.address });
  }
  const phone = await stage.runningWallet({ owner });
  const { page } = phone;
  const { link } = await stage.brand.mint();

  const folder = join(import.meta.dirname, '../../.cache/film', lookName);
  const stop = await film(page, folder);
  try {
    await page.getByRole('tab', { name: 'Scan' }).tap();
    await phone.camera.hold(link);
    await seen(page, look.passport, { selector: look.knob });
    await page.waitForTimeout(2000); // its pictures arrive
    await slide(page);
    await page.getByRole('button', { name: 'Continue' }).tap();
    await page.getByText('You are the owner').filter({ visible: true }).first().waitFor();
    await page.waitForTimeout(2000);
    await look.toCollection(page);
    await seen(page, { selector: look.brandTile, count: 3 });
    await page.waitForTimeout(2000);
  } finally {
    await stop();
    console.log(`The film is in ${folder}`);
  }
}
