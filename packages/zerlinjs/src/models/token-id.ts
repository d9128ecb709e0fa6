/** A certificate's id. Text is never turned into a number: ids go up to 2^256. */
export type ZerlinTokenId = number | string;
