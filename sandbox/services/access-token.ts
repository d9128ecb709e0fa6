import { isAddressEqual, recoverMessageAddress, type Address, type Hex } from 'viem';

interface Claims {
  iss: Address;
  exp?: number;
  nbf?: number;
}

/** Verifies a wallet's access token and returns its signer. Throws if it is expired, not yet valid or forged. */
export async function signerOfToken(token: string): Promise<Address> {
  const [header, payload, signature] = token.split('.');
  const { iss, exp, nbf } = JSON.parse(Buffer.from(payload ?? '', 'base64').toString()) as Claims;
  const now = Date.now(); // the token's times are milliseconds too
  if ((exp && exp < now) || (nbf && nbf > now)) throw new Error('The access token is not valid now');
  // Recovery gives some address for any signature, so only the comparison with `iss` detects tampering.
  const signer = await recoverMessageAddress({ message: `${header}.${payload}`, signature: signature as Hex });
  if (!isAddressEqual(signer, iss)) throw new Error('The access token is not signed by its issuer');
  return signer;
}
