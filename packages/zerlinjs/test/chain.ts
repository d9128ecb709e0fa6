import { startServer } from '@zerlin/sandbox/server';
import { startChains, type NetworkChain } from '@zerlin/sandbox/chain';
import { afterAll } from 'vitest';
import { ChainClient, Zerlin, type CustomConfiguration, type ZerlinWalletBuilder } from '../src/index.ts';

/** Real chains for the tests of one file. */
export async function startTestChains() {
  const server = await startServer();
  const chains = startChains(server);
  afterAll(async () => {
    await chains.stop();
    await server.stop();
  });
  return chains;
}

/** Each wallet has a coin to pay with. */
export function walletsOn(chain: NetworkChain, custom: CustomConfiguration = {}): Promise<ZerlinWalletBuilder> {
  chain.fundingTime = 0;
  return new Zerlin().init(chain.network, {
    protocolConfiguration: { contractAdresses: chain.addresses, chainId: chain.chainId },
    httpProvider: new ChainClient(chain.nodeUrl, { timeLimit: 0 }), // no timeout: the machine may be busy
    transactionOptions: { gas: 500_000, gasPrice: 10_000_000_000 },
    ...custom,
  });
}
