import type { WalletServices } from './wallet-services.ts';

/** Some of a wallet's services, by name: what an operation asks for. */
export type Services<Names extends keyof WalletServices> = Pick<WalletServices, Names>;

/**
 * Lives once in each wallet and names the other services that it builds on. Its operations are arrow members, so that
 * they work when taken out of it; one with a story of its own is a function in a file beside it.
 */
export abstract class Service<Names extends keyof WalletServices> {
  protected readonly services: Services<Names>;

  constructor(services: Services<Names>) {
    this.services = services;
  }
}
