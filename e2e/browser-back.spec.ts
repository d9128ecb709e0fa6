/*
 * Opens dialogs on a passport in the browser and goes back through the history, expecting each
 * step to close one dialog and leave the address alone. It runs once for each look, with that
 * look's own list of roads to its dialogs.
 */
import { expect } from 'vitest';
import { journey } from './journey.ts';
import { looks, type LookName } from './looks.ts';
import { see, tap } from './wallet.ts';

/**
 * A closed dialog can stay in the document with this class, so it must not be counted.
 */
const dialogs = 'ion-modal:not(.overlay-hidden)';

// Each road holds the taps, the number of dialogs then open, and a text to wait for if the count
// alone can't show that the last one has arrived.
journey.for<[LookName, ...[taps: (string | RegExp)[], open: number, text?: string][]]>([
  [
    'legacy',
    [[/^\s*Authentic\s*$/], 1],
    [['History'], 1],
    [['Enlarge the picture'], 1],
    [['Transparency', 'Recycled steel', 'Enlarge the picture'], 3],
  ],
  [
    'redesigned',
    [['Protocol certification'], 1],
    [['History'], 1],
    [['See more'], 1],
    [[/^About/], 1],
    [['Transparency', 'Recycled steel'], 1, 'Visit the steelworks'], // it closes the list
  ],
])(
  'On the web, the browser’s back button closes each dialog of the %s look',
  async ([look, ...roads], { openWallet, sandbox }) => {
    const { id, passphrase } = await sandbox.sample('mainnet', 'model');
    // Starting on a plain picture puts a known entry before the passport in the history.
    const phone = await openWallet('browser', {
      host: 'mainnet.localhost',
      path: '/assets/icon/favicon.svg',
      flips: looks[look].flips,
    });
    const { page } = phone;
    const [before, passport] = [page.url(), new URL(`/${id},${passphrase}`, page.url()).href];
    await page.goto(passport);
    await see(phone, 'Get ownership');

    for (const [taps, open, text] of roads) {
      for (const name of taps) await tap(phone, name);
      if (text) await see(phone, text);
      // With three dialogs open, it expects 3, 2 and 1, going back after each. Waiting for the
      // count keeps a step from overtaking a dialog that is still closing.
      for (let left = open; left; left--) {
        await expect.poll(() => page.locator(dialogs).count()).toBe(left);
        await page.goBack();
      }
      await expect.poll(() => page.locator(dialogs).count()).toBe(0);
      expect(page.url()).toBe(passport);
    }

    await tap(phone, 'History');
    await tap(phone, 'Close');
    await page.locator(dialogs).waitFor({ state: 'detached' });
    // A dialog closed by its button must leave no entry behind, so a single step leads out of the
    // passport.
    await page.goBack();
    expect(page.url()).toBe(before);
  },
);
