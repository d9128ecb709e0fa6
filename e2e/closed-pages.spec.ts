import type { Phone } from '@zerlin/sandbox/phone';
import { expect } from 'vitest';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { looks, type LookName } from './looks.ts';
import { chooseFromMenu } from './passport.ts';
import { loaderGone, openSettings, pathOf, pressBackKey, see, tap } from './wallet.ts';

type Step = (phone: Phone) => Promise<unknown>;

const collection = '/tab/brand-list';
const close: Step = (phone) => tap(phone, /^(Close|Back)$/);
const browserBack: Step = ({ page }) => page.goBack();

/** What a passport opens in the tab of the collection: its address, the way there, and one way back. */
type Visit = [path: string, open: Step, leave: Step];

const thread = `${collection}/product-detail/notification`;
const openThread: Step = ({ page }) =>
  page
    .getByRole('button', { name: /^(Messages|Notifications)/ })
    .last()
    .click();

journey.for<[LookName, ...Visit[]]>([
  [
    'legacy',
    [thread, openThread, close],
    [`${collection}/product-detail/`, (phone) => chooseFromMenu(phone, 'Show'), pressBackKey],
    [`${collection}/brand-page`, (phone) => tap(phone, 'Halden & Roe'), browserBack],
  ],
  ['redesigned', [thread, openThread, pressBackKey], [thread, openThread, close]],
])(
  'The collection’s tab has none of the pages that were closed, and all that were left open (%s)',
  async ([look, ...visits], { openWallet, sandbox }) => {
    const owner = newOwner('4711');
    const { mint, products } = await sandbox.brand('mainnet');
    const watch = await mint({ owner: owner.address });
    await mint({ owner: owner.address, content: { ...products.bag, name: 'My bag' } });
    await (await sandbox.brand('mainnet', 'unapproved')).mint({ owner: owner.address }); // one brand has no collection
    const { flips = [], listFlips = [] } = looks[look];
    const phone = await openWallet('android', {
      owner,
      flips: look === 'legacy' ? undefined : [...flips, ...listFlips, 'newNotificationsPage'],
    });
    const expectPath = (path: string) => expect.poll(() => pathOf(phone)).toContain(path);
    await tap(phone, /Halden & Roe/);
    await see(phone, 'My bag');
    const list = pathOf(phone);
    await openSettings(phone);
    await see(phone, 'Security'); // a tap on the next tab would end a navigation under way

    await phone.camera.hold(watch.link);
    await phone.page.getByRole('tab', { name: 'Scan' }).click();
    await expectPath('/tab/scan/');
    await phone.camera.lookAway(); // or the scanner would open the passport again
    for (const [path, open, leave] of visits) {
      await see(phone, 'You are the owner');
      await expectPath('/tab/scan/');
      await open(phone);
      await expectPath(path);
      await loaderGone(phone); // it blocks the back key
      await leave(phone);
    }
    await see(phone, 'You are the owner');
    await close(phone);
    await tap(phone, 'Close');
    await see(phone, 'Security');

    await phone.page.getByRole('tab', { name: 'NFT' }).click();
    await see(phone, 'My bag');
    expect(pathOf(phone)).toBe(list);
    await pressBackKey(phone);
    await see(phone, 'Your collection');
    expect(pathOf(phone)).toBe(collection);
  },
);

journey(
  'The page on which a link has started the app leads back to the first of its tab, also from another tab',
  async ({ openWallet, sandbox }) => {
    const owner = newOwner();
    const watch = await (await sandbox.brand('mainnet')).mint({ owner: owner.address });
    const passport = `${collection}/product-detail/mainnet/${watch.id}`;
    const phone = await openWallet('android', { owner, path: passport });
    await see(phone, 'You are the owner');
    await openSettings(phone);
    await see(phone, 'Security');
    await phone.page.getByRole('tab', { name: 'NFT' }).click();
    await expect.poll(() => pathOf(phone)).toBe(passport);

    await close(phone);
    await expect.poll(() => pathOf(phone)).toContain('/brand-product-list/'); // the only brand has no collection
    await phone.page.locator('app-product-detail').waitFor({ state: 'detached' });
    await loaderGone(phone);
    await pressBackKey(phone);
    await expect.poll(() => phone.calls.map(({ method }) => method)).toContain('minimizeApp');
  },
);
