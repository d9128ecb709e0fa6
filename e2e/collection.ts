import type { Sandbox } from '@zerlin/sandbox';
import type { Phone } from '@zerlin/sandbox/phone';
import { seasonedOwner } from './wallet.ts';

/** The routes of the indexing API that list what a wallet owns, and its messages. */
export const ownedList = '/multichain/:chainType/nft/:owner/list';
export const messageList = '/multichain/:chainType/dmessage/:address/list';

/** Gives the wallet a watch of Halden & Roe, a bag of Copper Fox, a certificate without content, and a badge. */
export async function fillCollection(phone: Phone, sandbox: Sandbox): Promise<void> {
  const owner = await seasonedOwner(phone);
  await (await sandbox.brand('mainnet')).mint({ owner });
  const copperFox = await sandbox.brand('mainnet', 'unapproved');
  await copperFox.mint({ owner, content: copperFox.products.bag });
  await (await sandbox.brand('mainnet', 'vanished')).mint({ owner });
  sandbox.services.badges.give(owner);
}

/** Stores a bag that Halden & Roe has promised to transfer. Its issuer is in lower case, as a server may write it. */
export async function addPendingBag(phone: Phone, sandbox: Sandbox): Promise<number> {
  await seasonedOwner(phone);
  const { account, mint, products } = await sandbox.brand('mainnet');
  const { id } = await mint({ content: products.bag });
  const record = {
    certificateId: id,
    network: 'mainnet',
    chainType: 'mainnet',
    addedToPendingAt: new Date().toISOString(),
    issuer: { identity: { address: account.address.toLowerCase(), data: { name: 'Halden & Roe' } } },
    content: { data: products.bag },
  };
  await phone.page.evaluate((text) => localStorage.setItem('pendingNfts', text), JSON.stringify([record]));
  return id;
}
