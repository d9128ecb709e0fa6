import type { ZerlinTokenId } from './token-id.ts';

/** Whether somebody proved that a certificate is theirs. */
export interface ProofCheckResult {
  isTrue: boolean;
  code: 'proof.token.valid' | 'proof.token.dontmatch' | 'proof.token.tooold' | 'proof.token.notowner';
  message: string;
  /** When the proof was given, in milliseconds. */
  timestamp?: number;
  certificateId?: ZerlinTokenId;
}
