import type { Certificate, Sandbox } from '@zerlin/sandbox';
import { expect } from 'vitest';
import { ownedList } from './collection.ts';
import { journey } from './journey.ts';
import { lookNames, looks } from './looks.ts';
import { chooseFromMenu, openOwnBag, slideToClaim } from './passport.ts';
import { openLink, see, tap } from './wallet.ts';

/** From now on the indexing API learns nothing new about the owner's certificates. */
async function stopIndexing(
  { services: { indexing }, httpFetch }: Sandbox,
  owner: string,
  certificates: Certificate[],
) {
  const read = (path: string): Promise<unknown> => httpFetch(`/sandbox/indexing${path}`);
  const list = await read(`/multichain/mainnet/nft/${owner}/list`);
  const owners = new Map<string, unknown>();
  for (const { id } of certificates) owners.set(String(id), await read(`/nft/mainnet/ownerOf/${id}`));
  indexing.fail(ownedList, () => list);
  indexing.fail('/nft/:network/ownerOf/:id', ({ params }) => owners.get(params['id']!));
  indexing.fail('/multichain/:chainType/contract/:contract/:event', () => []);
}

journey.for(lookNames)(
  'While the indexing API is behind, a claimed product is in the collection, and a deleted one is gone (%s)',
  async (look, { openWallet, sandbox }) => {
    const flips = ['deletePassport', ...(looks[look].listFlips ?? [])];
    const { phone, bag, owner } = await openOwnBag(openWallet, sandbox, { flips });
    const { page } = phone;
    const watch = await (await sandbox.brand('mainnet')).mint();
    await stopIndexing(sandbox, owner.address, [bag, watch]);
    const products = () => page.locator(looks[look].tiles).allInnerTexts();
    const restart = () => page.goto(new URL('/?ionic:animated=false', page.url()).href);

    await chooseFromMenu(phone, 'Delete');
    await tap(phone, 'Delete');
    await see(phone, 'It seems that you have nothing in your wallet');
    await openLink(phone, watch.link);
    await see(phone, 'Slide to claim the NFT');
    await slideToClaim(phone);
    await see(phone, 'Congratulations!');

    await restart();
    await expect.poll(products).toEqual(['Meridian 36']);
    await tap(phone, 'Meridian 36');
    await see(phone, 'You are the owner');

    await phone.follow(`/tab/brand-list/product-detail/mainnet/${bag.id}/${bag.passphrase}/view`);
    await see(phone, "You can't get ownership");
  },
);
