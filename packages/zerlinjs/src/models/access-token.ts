import type { ZerlinTokenId } from './token-id.ts';

export interface AccessTokenPayload {
  /** Address of the wallet that signed. */
  iss: string;
  scope: string;
  /** Milliseconds, like all times of these tokens. */
  exp: number;
  iat: number;
  nbf?: number;
  chain: string;
  sub: 'wallet' | 'certificate';
  subId?: ZerlinTokenId | null;
  [field: string]: unknown;
}

export interface DecodedToken<Payload> {
  header: Record<string, unknown>;
  payload: Payload;
  signature: string;
}

export type DecodedAccessToken = DecodedToken<AccessTokenPayload>;
