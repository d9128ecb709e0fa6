import type { NETWORK } from './network.ts';

/** A certificate link leads to another network than the wallet's. */
export class WrongChainError extends Error {
  override name = 'WrongChainError';
  /** Absent when no network is known by the link's host. */
  readonly chain?: NETWORK;

  constructor(chain?: NETWORK) {
    super('You are not in the right chain');
    this.chain = chain;
  }
}
