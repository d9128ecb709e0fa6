import { serverClock } from '@zerlin/zerlinjs/clock';
import { JWTGeneric as Token, recoverSigner, signable } from '@zerlin/zerlinjs/kit';
import type { Hex } from 'viem';
import { privateKeyToAddress, signMessage } from 'viem/accounts';

/** By signing this, a wallet lets a proxy wallet act for it. Addresses are in lower case, times in milliseconds. */
export interface Authorization {
  /** The wallet. */
  iss: string;
  exp: number;
  /** The proxy wallet. */
  sub: string;
  iat: number;
  nbf?: number;
}

/** Unlike the certificate SDK's token, one from the future is not valid. */
export class JWTGeneric extends Token<Authorization> {
  override arePropertiesValid(times: Partial<Authorization>): boolean {
    return super.arePropertiesValid(times) && !(times.iat && times.iat > serverClock.now());
  }
}

/** The address that signed the text, in lower case. */
export const decoder = (text: string, signature: string): string => recoverSigner(text, signature).toLowerCase();

/** What a `JWTGeneric` needs to sign with a private key. */
export const signerDecoder = (privateKey: string) => ({
  signer: (text: string): Promise<string> => signMessage({ message: signable(text), privateKey: privateKey as Hex }),
  decoder,
  address: privateKeyToAddress(privateKey as Hex).toLowerCase(),
});

/** Reads and checks a token. */
export function JWTDecoder(encoded: string) {
  const token = new JWTGeneric(async (text) => text, recoverSigner).setToken(encoded);
  return {
    decode: () => token.decode(),
    /** Whether this address signed the token and its times allow it now. Throws for a malformed token. */
    verify: (address: string) => token.verify(address),
  };
}
