import type { Address } from 'viem';
import type { NetworkChain } from '../chain/index.ts';

/** The transfers that the approved brand makes by itself. A test can hold them back, like a brand that takes its time. */
export class BrandTransfers {
  #held?: Map<string, () => Promise<unknown>>;

  /** Accepts transfers from now on without making them, until `release`. */
  hold(): void {
    this.#held ??= new Map();
  }

  async release(): Promise<void> {
    const transfers = [...(this.#held?.values() ?? [])];
    this.#held = undefined;
    for (const transfer of transfers) await transfer();
  }

  async send(chain: NetworkChain, certificateId: number, receiver: Address): Promise<void> {
    const { address, privateKey } = chain.accounts.brand;
    const transfer = () => chain.send(privateKey, 'smartAsset', 'transferFrom', [address, receiver, certificateId]);
    if (this.#held) this.#held.set(`${chain.network}/${certificateId}`, transfer);
    else await transfer();
  }
}
