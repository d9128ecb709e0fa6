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
}

const measuredLooks: Record<LookName, MeasuredLook> = {
  legacy: {
    passport: { selector: 'lib-product-heading button:not(.invalid)' },
    knob: 'app-claim-swiper .knob',
    brandTile: 'lib-brand-list-item',
    productTile: 'app-product-card',
  },
  redesigned: {
    passport: { selector: 'app-product-detail-new h1' },
    knob: 'claim-slider .knob',
    brandTile: 'app-collection-item',
    productTile: 'app-nft-card',
  },
};

export const look = measuredLooks[lookName];

const { flips = [], listFlips = [] } = looks[lookName];
export const allFlips = [...flips, ...listFlips];
