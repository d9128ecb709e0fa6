import { isAddressEqual, recoverMessageAddress, type Address, type Hex } from 'viem';
import { claimsOf, signerOf } from './access-token.ts';

/** What a wallet sends to the servers of the rooms: the members of the operation, then these three. */
export interface SignedParameters {
  /** Tokens by which wallets let the proxy key sign for them. */
  authorizations: string[];
  nonce: string;
  /** By the proxy key, over the JSON text of all other members. */
  signature: Hex;
}

/** Verifies the signature and the authorizations, and returns the address of the wallet that is asking. */
export async function senderOf({ signature, ...signed }: SignedParameters): Promise<Address> {
  const proxy = await recoverMessageAddress({ message: JSON.stringify(signed), signature });
  const wallets = await Promise.all(signed.authorizations.map((token) => authorizerOf(token, proxy)));
  if (!wallets[0]) throw new Error('No wallet has authorized this request');
  return wallets[0];
}

async function authorizerOf(token: string, proxy: Address): Promise<Address> {
  const wallet = await signerOf(token);
  // A wrong signature recovers another proxy, so this comparison also detects a forged request.
  if (!isAddressEqual(claimsOf(token).sub as Address, proxy)) throw new Error('The wallet has authorized another key');
  return wallet;
}
