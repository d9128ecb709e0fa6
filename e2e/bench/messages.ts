import type { Phone } from '@zerlin/sandbox/phone';
import { newOwner } from '../device-content.ts';
import { seen } from '../sight.ts';
import type { Row } from './row.ts';
import { delay, type Stage } from './stage.ts';

/** The time from the tap on the tab to the first rows, once all messages are loaded. */
export async function messages(stage: Stage): Promise<() => Promise<Row[]>> {
  const [openSmall, openLarge] = [await walletWith(stage, 10, 10), await walletWith(stage, 500, 100)];
  return async () => {
    const against = { what: 'with 10', measured: await openList(stage, await openSmall()) };
    const measured = await openList(stage, await openLarge());
    return [{ what: 'First rows of 500 messages', measured, unit: 'ms', against, atMost: 1.5 }];
  };
}

/** Returns a function that opens the wallet on a new phone, and waits until the tab counts all its messages. */
async function walletWith(stage: Stage, count: number, certificateCount: number): Promise<() => Promise<Phone>> {
  const { brand, sandbox } = stage;
  const owner = newOwner();
  const certificates = await brand.mintAll(Array.from({ length: certificateCount }, () => ({ owner: owner.address })));
  await brand.sendAll(Array.from({ length: count }, (_, index) => certificates[index % certificateCount]!));
  return async () => {
    await stage.calm(); // loading them is not what is measured
    const phone = await stage.runningWallet({ owner });
    await phone.page.getByRole('tab', { name: `${count} Notif`, exact: true }).waitFor({ timeout: 120_000 });
    sandbox.delayReplies(delay);
    return phone;
  };
}

async function openList({ brand }: Stage, { page }: Phone): Promise<number> {
  const tab = (await page.getByRole('tab', { name: 'Notif' }).boundingBox())!;
  const tappedAt = Date.now();
  await page.touchscreen.tap(tab.x + tab.width / 2, tab.y + tab.height / 2);
  const row = { selector: 'app-notifications-legacy li', text: String(brand.products.watch['name']), count: 3 };
  return (await seen(page, row)) - tappedAt;
}
