import { recoverMessageAddress, type Address, type Hex } from 'viem';

/** The address for which a wallet's access token speaks. Throws unless the token is good at this moment. */
export async function signerOfToken(token: string): Promise<Address> {
  const [header, payload, signature] = token.split('.');
  const { exp, nbf } = JSON.parse(Buffer.from(payload ?? '', 'base64').toString()) as { exp?: number; nbf?: number };
  const now = Date.now(); // the token's times are milliseconds too
  if ((exp && exp < now) || (nbf && nbf > now)) throw new Error('The access token is not valid now');
  return recoverMessageAddress({ message: `${header}.${payload}`, signature: signature as Hex });
}
