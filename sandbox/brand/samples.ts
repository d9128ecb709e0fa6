/*
 * Mints a ready-made certificate for each situation that the page of samples shows, from genuine
 * ones to those that are lost, stolen or tampered with. `mintSample` picks a recipe from `samples`
 * by name and passes it a function that finds a brand of a given kind. The recipe awaits its
 * brand, then mints with that brand's own products. The keys of `samples` make up the type
 * `Sample`, against which the captions are checked, so a caption cannot name a sample that does
 * not exist.
 */
import { deployment, type Network } from '@zerlin/deployment';
import type { Brand, Certificate } from './brand.ts';
import type { BrandKind } from './identities.ts';

/**
 * Recipes get this lookup instead of a brand, so each one asks just for the kind that it needs.
 */
type FindBrand = (kind: BrandKind) => Promise<Brand>;

/** The two certificates that the browser's fake scanner returns. */
export const fakeScannerCertificates: Partial<Record<Network, { id: number; passphrase: string }>> = {
  testnet: { id: 15280342, passphrase: 'm7pw4cz9hbje' },
  zerlintestnet: { id: 28408, passphrase: 'b3kfyv8nqdum' },
};

/**
 * The owner in both `owned` and `fallbackClaim`.
 */
const someoneElse = '0x1111111111111111111111111111111111111111';

/** One certificate of each kind. Those down to `unapproved` can be claimed. */
const samples = {
  model: async (brand) => (await brand('approved')).mint(),
  pictures: async (brand) => mint(await brand('approved'), 'bag'),
  video: async (brand) => mint(await brand('approved'), 'shoe'),
  photographs: async (brand) => mint(await brand('labelled'), 'photographedWatch'),
  links: async (brand) => mint(await brand('approved'), 'clubBag'),
  careless: async (brand) => mint(await brand('approved'), 'carelessWatch'),
  hallmark: async (brand) => mint(await brand('approved'), 'goldWatch'),
  oldForm: async (brand) => mint(await brand('approved'), 'oldWatch'),
  parents: async (brand) => {
    // This `mint` is the brand's own and hides the helper below, which takes no options beyond a
    // product.
    const { mint, products } = await brand('approved');
    // The inner `mint()` is awaited while the argument is built, so the parent exists before the
    // strap that refers to it.
    return mint({ content: products.strap, parents: [await mint()] });
  },
  history: async (brand) => {
    const { mint, event, products } = await brand('approved');
    const certificate = await mint({ content: products.goldWatch });
    // The first event is accepted at once. The second gets no such option, which leaves the one to
    // answer that the caption promises.
    await event(certificate, { accepted: true });
    await event(certificate);
    return certificate;
  },
  deferred: async (brand) => {
    const { mint, products, deferredClaim } = await brand('approved');
    // Copies the bag, so the brand's shared product stays unchanged. The list replaces any custom
    // attributes that the bag has.
    return mint({ content: { ...products.bag, customAttributes: [deferredClaim] } });
  },
  shared: async (brand) => {
    const { mint, products, sharedClaim } = await brand('approved');
    return mint({ content: { ...products.shoe, externalContents: [sharedClaim] } });
  },
  unapproved: async (brand) => mint(await brand('unapproved'), 'bag'),

  /** Already claimed by someone else. */
  owned: async (brand) => (await brand('approved')).mint({ owner: someoneElse, published: true }),
  /** Owned by someone else, with a link to where the brand hands it over. */
  fallbackClaim: async (brand) => {
    const { mint, products } = await brand('approved');
    const claim = { type: 'fallbackClaim', title: 'Claim it on our website', url: `${deployment.brandWebsite}/claim` };
    return mint({ content: { ...products.shoe, externalContents: [claim] }, owner: someoneElse, published: true });
  },
  lost: async (brand) => declared(await brand('approved'), 'declareMissing'),
  stolen: async (brand) => declared(await brand('approved'), 'declareStolen'),
  /** The issuer serves content that does not match the imprint. */
  lying: async (brand) => {
    const { mint, products } = await brand('approved');
    // Mints the plain watch but has a copy with another name served: one changed field is enough
    // for a mismatch.
    return mint({ content: products.watch, served: { ...products.watch, name: 'Meridian 36 Platinum' } });
  },
  /** The brand's identity, as served, does not match its imprint. */
  tampered: async (brand) => mint(await brand('tampered'), 'bag'),
  /** The issuer's server is unreachable. */
  unreachable: async (brand) => (await brand('vanished')).mint(),
} satisfies Record<string, (brand: FindBrand) => Promise<Certificate>>;

/**
 * A new recipe joins this type by itself. Its caption does not: the captions are `Partial`, so the
 * compiler accepts that one is missing.
 */
export type Sample = keyof typeof samples;

/** What each sample is there to show, in the order of the page of samples. */
export const sampleCaptions = {
  genuine: {
    model: 'With a 3D model, and how it was made',
    photographs: 'With photographs, labels and hallmarks',
    pictures: 'With several pictures',
    video: 'With a film',
    hallmark: 'With a hallmark',
    links: 'With links of every kind',
    history: 'With a history, and an event to answer',
    parents: 'Inherits from the watch that it belongs to',
    deferred: 'Its brand hands it over a little later',
    shared: 'One code for many: its brand gives each wallet one of its own',
    oldForm: 'Written in the oldest format',
    careless: 'With long texts, and media that are missing',
  },
  doubtful: {
    lying: 'A counterfeit: its content does not match the chain',
    tampered: 'The identity of its brand was tampered with',
    unapproved: 'From a brand that is not approved',
    stolen: 'Declared stolen',
    lost: 'Declared lost',
    owned: 'Somebody else owns it',
    fallbackClaim: 'Can only be claimed on the website of its brand',
    unreachable: 'The server of its brand is gone',
  },
} satisfies Record<string, Partial<Record<Sample, string>>>;

export const mintSample = (sample: Sample, brand: FindBrand): Promise<Certificate> => samples[sample](brand);

/**
 * The recipes above may use this constant although it is defined after them, because they run only
 * when `mintSample` calls them.
 */
const mint = ({ mint, products }: Brand, product: keyof Brand['products']): Promise<Certificate> =>
  mint({ content: products[product] });

/**
 * Mints first, since the declaration needs a certificate to refer to, and returns only when the
 * declaration has gone through.
 */
async function declared(brand: Brand, declare: 'declareMissing' | 'declareStolen'): Promise<Certificate> {
  const certificate = await mint(brand, 'goldWatch');
  await brand[declare](certificate);
  return certificate;
}
