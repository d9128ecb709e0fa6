import type { ZerlinTokenId } from './token-id.ts';

/** The result of checking a proof of ownership. */
export interface ProofCheckResult {
  isTrue: boolean;
  code:
    | 'proof.token.valid'
    | 'proof.token.dontmatch'
    | 'proof.token.tooold'
    | 'proof.token.notowner'
    /** For an app that has asked `isPassphraseReplaced` about a proof that doesn't match. The SDK does not give it. */
    | 'proof.token.replaced';
  message: string;
  /** When the proof was given, in milliseconds. */
  timestamp?: number;
  /** Only for an access token: a number or a text, as the token has it. */
  certificateId?: ZerlinTokenId;
}
