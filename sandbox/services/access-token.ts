import { isAddressEqual, recoverMessageAddress, type Address, type Hex } from 'viem';

interface Claims {
  iss: Address;
  exp?: number;
  nbf?: number;
}

/** The address for which a wallet's access token speaks. Throws unless the token is good at this moment. */
export async function signerOfToken(token: string): Promise<Address> {
  const [header, payload, signature] = token.split('.');
  const { iss, exp, nbf } = JSON.parse(Buffer.from(payload ?? '', 'base64').toString()) as Claims;
  const now = Date.now(); // the token's times are milliseconds too
  if ((exp && exp < now) || (nbf && nbf > now)) throw new Error('The access token is not valid now');
  // Any signature fits some address: only the comparison tells a changed token from a good one.
  const signer = await recoverMessageAddress({ message: `${header}.${payload}`, signature: signature as Hex });
  if (!isAddressEqual(signer, iss)) throw new Error('The access token is not signed by its issuer');
  return signer;
}
