import type { ZerlinTokenId } from '@zerlin/zerlinjs';

/**
 * The id in a route or link, for the SDK. One beyond the safe integers stays a text: rounded, it would name another
 * certificate.
 */
export const tokenIdOf = (certificateId: string): ZerlinTokenId =>
  Number.isSafeInteger(Number(certificateId)) ? Number(certificateId) : certificateId;
