import type { ZerlinTokenId } from './token-id.ts';

/** The result of checking a proof of ownership. */
export interface ProofCheckResult {
  isTrue: boolean;
  code: 'proof.token.valid' | 'proof.token.dontmatch' | 'proof.token.tooold' | 'proof.token.notowner';
  message: string;
  /** When the proof was given, in milliseconds. */
  timestamp?: number;
  certificateId?: ZerlinTokenId;
}
