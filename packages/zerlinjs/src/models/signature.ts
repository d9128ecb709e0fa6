export interface Signature {
  /** What was signed, as it was given. */
  message: string;
  signature: string;
  /** The hash that the signature covers. */
  messageHash: string;
}

export interface SignedTransaction {
  rawTransaction: string;
  transactionHash: string;
}
