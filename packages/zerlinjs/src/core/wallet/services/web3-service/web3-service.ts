/*
 * Creates the chain client on first use and then keeps it, so a provider configured later has no
 * effect.
 */
import { ChainClient } from '../../../libs/chain-client/chain-client.ts';
import { Service } from '../../service.ts';

/** Holds the wallet's chain client. */
export class Web3Service extends Service<'configuration'> {
  private client?: ChainClient;

  get web3(): ChainClient {
    const provider = this.services.configuration.zerlinConfiguration.web3Provider;
    // A client assigned through the setter wins, even before the first read.
    return (this.client ??= typeof provider === 'string' ? new ChainClient(provider) : provider);
  }

  set web3(client: ChainClient) {
    this.client = client;
  }
}
