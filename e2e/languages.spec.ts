/*
 * Runs the wallet on a screen of 320 by 568, once for each look and language, and expects no cut
 * text on four pages. The languages are the names of the translation files, so a new file brings
 * its own tests. A freshly minted product supplies the id and passphrase in the path of the claim
 * page.
 */
import { globSync } from 'node:fs';
import { basename, join } from 'node:path';
import type { Phone } from '@zerlin/sandbox/phone';
import { describe, expect } from 'vitest';
import { cutTexts } from './cut-texts.ts';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { lookNames, looks } from './looks.ts';
import { enterPin, walletOn } from './wallet.ts';

// Without fonts for Chinese, Japanese and Korean, their characters are measured as narrower ones.
const tables = globSync(join(import.meta.dirname, '../apps/wallet/src/assets/i18n/*.json'));
const languages = tables.map((file) => basename(file, '.json'));

/** With these flips the bar has all its tabs. */
const allTabs = ['brandsList', 'exchange'];

/** The cut texts of a page, once it shows something. */
async function cutOn(phone: Phone, path: string, sight: string): Promise<string[]> {
  await phone.follow(path);
  if (path === '/home-backup') await enterPin(phone);
  // A page that is still empty has no cut texts either, so the check would pass without this wait.
  await phone.page.locator(sight).filter({ visible: true }).first().waitFor();
  return phone.page.evaluate(cutTexts);
}

describe.for(lookNames)('On the smallest phone, in the %s look,', (look) => {
  journey.for(languages)('no text is cut off in %s', async (language, { openWallet, sandbox }) => {
    const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
    const flips = [...allTabs, ...(looks[look].flips ?? []), ...(looks[look].listFlips ?? [])];
    const phone = await openWallet('android', { owner: newOwner('4711'), language, flips });
    await phone.page.setViewportSize({ width: 320, height: 568 });
    await walletOn(phone);
    const passport = `/tab/brand-list/product-detail/mainnet/${id}/${passphrase}/requestOwnership`;

    // One phone shows one page at a time, and the awaits run in the order written. Comparing the
    // four lists together lets a failure show the cut texts of every page.
    expect({
      collection: await cutOn(phone, '/tab/brand-list', 'ion-tab-button .label'),
      settings: await cutOn(phone, '/tab/setting', '.version'),
      claim: await cutOn(phone, passport, 'app-claim-swiper, claim-slider'),
      backup: await cutOn(phone, '/home-backup', 'app-backup-item ion-button'),
    }).toEqual({ collection: [], settings: [], claim: [], backup: [] });
  });
});
