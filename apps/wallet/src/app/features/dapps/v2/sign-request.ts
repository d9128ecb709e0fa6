import { isAddress } from '@zerlin/zerlinjs/addresses';

export interface SignRequest {
  /** A text, the bytes to sign as hexadecimal text, or typed data as JSON. */
  message: string;
  /** Whose signature the app wants, if it says so. */
  signer?: string;
}

/**
 * `personal_sign` has the message before the address, the other methods after it, and some apps have it the other way
 * round. The position decides first, and only then the form: 20 bytes to sign look like an address.
 */
export function readSignRequest({ method, params }: { method: string; params?: unknown }): SignRequest {
  const given: unknown[] = Array.isArray(params) ? params : [];
  const usualPlace = method === 'personal_sign' ? 1 : 0;
  const signerPlace = [usualPlace, 1 - usualPlace].find((place) => isAddress(given[place]));
  const data = given[signerPlace === 0 ? 1 : 0];
  const isTypedData = method.startsWith('eth_signTypedData');
  const message = isTypedData && typeof data === 'object' && data ? JSON.stringify(data) : data;
  if (typeof message !== 'string') throw new Error('The request has no message');
  return { message, signer: signerPlace === undefined ? undefined : (given[signerPlace] as string) };
}
