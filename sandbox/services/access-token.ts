import type { Network } from '@zerlin/deployment';
import { isAddress, isAddressEqual, recoverMessageAddress, type Address, type Hex } from 'viem';

export interface Claims {
  iss: Address;
  /** In an authorization for the rooms, the address of the key that may sign for the wallet. */
  sub?: string;
  exp?: number;
  nbf?: number;
  chain: Network;
  /** The certificate's id, in a token for just one certificate. */
  subId?: number;
}

/** What a wallet's access token says, unchecked. */
export function claimsOf(token: string): Claims {
  const [, payload = ''] = token.split('.');
  return JSON.parse(Buffer.from(payload, 'base64').toString()) as Claims;
}

/** Verifies a wallet's access token and returns its signer. One that authorizes a key for the rooms is no login. */
export async function signerOfToken(token: string): Promise<Address> {
  if (isAddress(claimsOf(token).sub ?? '', { strict: false })) throw new Error('This token is for the rooms');
  return signerOf(token);
}

/** The signer of any token. Throws if it is expired, not yet valid or forged. */
export async function signerOf(token: string): Promise<Address> {
  const [header, payload, signature] = token.split('.');
  const { iss, exp, nbf } = claimsOf(token);
  const now = Date.now(); // the token's times are milliseconds too
  if ((exp && exp < now) || (nbf && nbf > now)) throw new Error('The access token is not valid now');
  // Recovery gives some address for any signature, so only the comparison with `iss` detects tampering.
  const signer = await recoverMessageAddress({ message: `${header}.${payload}`, signature: signature as Hex });
  if (!isAddressEqual(signer, iss)) throw new Error('The access token is not signed by its issuer');
  return signer;
}
