import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import { requiredDefined } from '../helpers/required.ts';
import { decoder, JWTDecoder } from '../wallet/token.ts';

/** In one request: each takes milliseconds to check, and a server answers nobody else meanwhile. */
export const mostAuthorizations = 50;

export interface AuthorizationsStatus {
  /** True also for an empty list: look at `authorizations` to see who stands behind the proxy wallet. */
  isAuthorized: boolean;
  authorizations: { blockchainWalletAddress: string; proxyWallet: string; isAuthorized: boolean }[];
}

export interface PayloadVerification {
  /** True also for a request without authorizations, which speaks for none of the `blockchainWallets`. */
  isAuthorized: boolean;
  /**
   * The wallets for which the proxy wallet may act; none unless all authorizations are valid. Their owners choose the
   * capitals, so bring an address into lower case before you use it: one owner would otherwise count as many.
   */
  blockchainWallets: string[];
  proxyWalletAddress: string;
}

/** The parameters of a call to a rooms server, signed by a proxy wallet. */
export interface SignedParameters {
  authorizations: string[];
  signature: string;
  [member: string]: unknown;
}

/** Whether each token lets the proxy wallet act for the wallet that signed it. Throws for a malformed token. */
export function proxyWalletAuthorisationStatus(tokens: string[], proxyWalletAddress: string): AuthorizationsStatus {
  requiredDefined(tokens, 'authorizations should not be null');
  requiredDefined(proxyWalletAddress, 'publicKeyToVerify  should not be null');
  const authorizations = tokens.map((text) => {
    const token = JWTDecoder(text);
    const { iss, sub } = token.decode().payload;
    const isAuthorized = token.verify(iss) && isSameAddress(sub, proxyWalletAddress);
    return { blockchainWalletAddress: iss, proxyWallet: sub, isAuthorized };
  });
  return { isAuthorized: authorizations.every(({ isAuthorized }) => isAuthorized), authorizations };
}

export const isProxyWalletAuthorized = (tokens: string[], proxyWalletAddress: string): boolean =>
  proxyWalletAuthorisationStatus(tokens, proxyWalletAddress).isAuthorized;

export function extractBlockchainWalletAddressWhoAuthorizedProxyWallet(
  tokens: string[],
  proxyWalletAddress: string,
): PayloadVerification {
  const { isAuthorized, authorizations } = proxyWalletAuthorisationStatus(tokens, proxyWalletAddress);
  const wallets = authorizations.map(({ blockchainWalletAddress }) => blockchainWalletAddress);
  return { isAuthorized, blockchainWallets: isAuthorized ? wallets : [], proxyWalletAddress };
}

/**
 * Finds who signed a call, and the wallets behind: none if it has too many authorizations. The signature covers the other
 * members in their order.
 */
export async function verifyPayloadSignatures(params: SignedParameters): Promise<PayloadVerification> {
  requiredDefined(params, 'params rpc should not be null');
  const { signature, ...signed } = params;
  requiredDefined(signature, 'params.signature rpc payload should not be null');
  const proxyWallet = decoder(JSON.stringify(signed), signature);
  if (params.authorizations?.length > mostAuthorizations) {
    return { isAuthorized: false, blockchainWallets: [], proxyWalletAddress: proxyWallet };
  }
  return extractBlockchainWalletAddressWhoAuthorizedProxyWallet(params.authorizations, proxyWallet);
}
