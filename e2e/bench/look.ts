import type { Page } from 'playwright-core';
import { lookNames, looks, type LookName } from '../looks.ts';
import type { Sight } from '../sight.ts';

/** Which look of the wallet is measured. */
export const lookName = (process.env['LOOK'] ?? 'legacy') as LookName;
if (!lookNames.includes(lookName)) throw new Error(`LOOK is one of ${lookNames.join(', ')}`);

interface MeasuredLook {
  /** What tells that a claimable passport is there, beside its slider. */
  passport: Sight;
  knob: string;
  brandTile: string;
  productTile: string;
  /** Leads from the passport of a scanned product to the collection. */
  toCollection(page: Page): Promise<void>;
}

const measuredLooks: Record<LookName, MeasuredLook> = {
  legacy: {
    passport: { selector: 'lib-product-heading button:not(.invalid)' },
    knob: 'app-claim-swiper .knob',
    brandTile: 'lib-brand-list-item',
    productTile: 'app-product-card',
    toCollection: (page) => page.getByRole('tab', { name: 'NFT' }).tap(),
  },
  redesigned: {
    passport: { selector: 'app-product-detail-new h1' },
    knob: 'claim-slider .knob',
    brandTile: 'app-collection-item',
    productTile: 'app-nft-card-list > *',
    async toCollection(page) {
      for (const name of ['Back', 'Close']) await page.getByRole('button', { name, exact: true }).tap();
    },
  },
};

export const look = measuredLooks[lookName];

const { flips = [], listFlips = [] } = looks[lookName];
export const allFlips = [...flips, ...listFlips];
