import type { Phone } from '@zerlin/sandbox/phone';
import { expect } from 'vitest';
import { journey } from './journey.ts';
import { lookNames, looks } from './looks.ts';
import { openOwnBag, skipTour } from './passport.ts';
import { see } from './wallet.ts';

/** What a phone says of a forgery, or to somebody who can't claim a product. */
const refusals = /Not verified|Not an authentic|cannot be trusted|can't get ownership|not requestable/;
const unchecked = /Could not be checked|Authenticity could not be checked/;

const wordsOn = ({ page }: Phone): Promise<string> => page.locator('app-product-detail').last().innerText();

journey.for(lookNames)(
  'a genuine product is no forgery while it can’t be checked, and is checked again by itself (%s)',
  { timeout: 90_000 },
  async (look, { openWallet, sandbox }) => {
    const { mint } = await sandbox.brand('mainnet');
    const { schemas, indexing } = sandbox.services;
    const outages = [
      { service: schemas, product: await mint(), words: unchecked },
      // By now the phone knows the brand, and the chain's node tells who owns the next product.
      { service: indexing, product: await mint(), words: /Slide to claim the NFT/i },
    ];
    const phone = await openWallet('android', { flips: looks[look].flips, hasClock: true });
    await skipTour(phone);

    for (const { service, product, words } of outages) {
      service.fail('*', 500);
      await phone.follow(`/tab/brand-list/product-detail/mainnet/${product.id}/${product.passphrase}/requestOwnership`);
      await expect.poll(() => wordsOn(phone)).toMatch(words);
      expect(await wordsOn(phone)).not.toMatch(refusals);

      service.heal();
      await expect
        .poll(() => phone.page.clock.fastForward(5000).then(() => wordsOn(phone)))
        .toMatch(/^(?![^]*could not be checked)[^]*Slide to claim the NFT/i);
    }
  },
);

journey.for(lookNames)(
  'a product that was genuine stays so without a network (%s)',
  async (look, { openWallet, sandbox }) => {
    const { phone, bag } = await openOwnBag(openWallet, sandbox, { flips: looks[look].flips ?? [] });
    await phone.page.route(/\/sandbox\//, (route) => route.abort('internetdisconnected'));
    await phone.follow('/tab/brand-list');
    await phone.page.locator('app-product-detail').waitFor({ state: 'detached' });
    await phone.follow(`/tab/brand-list/product-detail/mainnet/${bag.id}`);

    await expect.poll(() => wordsOn(phone), { timeout: 20_000 }).toContain('The ownership could not be checked.');
    const words = await wordsOn(phone);
    expect(words).not.toMatch(refusals);
    expect(words).not.toMatch(unchecked);
    await see(phone, looks[look].mark);
  },
);
