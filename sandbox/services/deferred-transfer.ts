import type { Address } from 'viem';
import { privateKeyToAddress } from 'viem/accounts';
import { passphraseKey } from '../brand/passphrase.ts';
import type { NetworkChain } from '../chain/index.ts';
import type { BrandTransfers } from './brand-transfers.ts';

const claimKeyType = 1;

const refusal = (reason: string): Response =>
  Response.json({ code: `nmp.back.deferredTransfer.${reason}` }, { status: 400 });

/** The approved brand transfers a certificate itself, to whoever sends the passphrase that claims it. */
export async function deferredTransfer(
  chain: NetworkChain,
  transfers: BrandTransfers,
  request: unknown,
): Promise<unknown> {
  const { tokenId, passphrase, address } = request as { tokenId: number; passphrase: string; address: Address };
  const { brand } = chain.accounts;
  const [owner, claimKey] = await Promise.all([
    chain.read('smartAsset', 'ownerOf', [tokenId]),
    chain.read('smartAsset', 'tokenHashedAccess', [tokenId, claimKeyType]),
  ]);
  if (owner === address) return refusal('pending');
  if (owner !== brand.address) return refusal('alreadyClaimed');
  if (!passphrase || claimKey !== privateKeyToAddress(passphraseKey(passphrase))) return refusal('wrongPassphrase');
  await transfers.send(chain, tokenId, address);
  return {};
}
