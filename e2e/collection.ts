import type { Certificate, Sandbox } from '@zerlin/sandbox';
import type { Address } from 'viem';

/** The routes of the indexing API that list what a wallet owns, and its messages. */
export const ownedList = '/multichain/:chainType/nft/:owner/list';
export const messageList = '/multichain/:chainType/dmessage/:address/list';

/** Gives a wallet a watch of Halden & Roe. */
export const giveWatch = async (owner: Address, { brand }: Sandbox): Promise<Certificate> =>
  (await brand('mainnet')).mint({ owner });

/** Gives a wallet a watch with an event in its history, which waits for the owner's answer. */
export async function giveWatchWithEvent(owner: Address, sandbox: Sandbox): Promise<Certificate> {
  const watch = await giveWatch(owner, sandbox);
  await (await sandbox.brand('mainnet')).event(watch);
  return watch;
}

/** Reserves an id in the name of a wallet, as anybody can. */
export async function reserve(id: number, owner: Address, { brand, chain }: Sandbox): Promise<void> {
  const { account } = await brand('mainnet', 'unapproved');
  await (await chain('mainnet')).send(account.privateKey, 'store', 'reserveToken', [id, owner]);
}

/** Gives a wallet a watch of Halden & Roe, a bag of Copper Fox, a certificate without content, and a badge. */
export async function fillCollection(owner: Address, sandbox: Sandbox): Promise<void> {
  await (await sandbox.brand('mainnet')).mint({ owner });
  const copperFox = await sandbox.brand('mainnet', 'unapproved');
  await copperFox.mint({ owner, content: copperFox.products.bag });
  await (await sandbox.brand('mainnet', 'vanished')).mint({ owner });
  sandbox.services.badges.give(owner);
}

/** What a wallet stores of a bag that Halden & Roe has promised to transfer. */
export async function storePendingBag(
  sandbox: Sandbox,
  addedToPendingAt = new Date().toISOString(),
): Promise<{ id: number; storage: Record<string, string> }> {
  const { account, mint, products } = await sandbox.brand('mainnet');
  const { id } = await mint({ content: products.bag });
  const record = {
    certificateId: id,
    network: 'mainnet',
    chainType: 'mainnet',
    addedToPendingAt,
    issuer: { identity: { address: account.address.toLowerCase(), data: { name: 'Halden & Roe' } } }, // as a server may
    content: { data: products.bag },
  };
  return { id, storage: { pendingNfts: JSON.stringify([record]) } };
}
