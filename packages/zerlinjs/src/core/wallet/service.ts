import type { WalletServices } from './wallet-services.ts';

/** The subset of a wallet's services that an operation depends on. */
export type Services<Names extends keyof WalletServices> = Pick<WalletServices, Names>;

/**
 * Base class of the per-wallet services; `Names` lists the dependencies. Operations are arrow functions, so that
 * they can be passed around unbound. Longer ones are functions in a file beside the service.
 */
export abstract class Service<Names extends keyof WalletServices> {
  protected readonly services: Services<Names>;

  constructor(services: Services<Names>) {
    this.services = services;
  }
}
