import type { Network } from '@zerlin/deployment';
import { parseEther } from 'viem';
import type { NetworkChain } from '../chain/index.ts';
import { Service } from '../server.ts';

/** Gives away tokens of the test networks. */
export const faucet = (chainOf: (network: Network) => Promise<NetworkChain>): Service =>
  new Service().on('GET', '/faucet/:network/:address/zelk', async ({ params }) => {
    const chain = await chainOf(params['network'] as Network);
    await chain.send(chain.accounts.maker.privateKey, 'zelk', 'mint', [params['address'], parseEther('100')]);
    return { sent: '100' };
  });
