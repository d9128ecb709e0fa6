import type { Network } from '@zerlin/deployment';
import type { NetworkChain } from '../chain/index.ts';
import { Service } from '../server.ts';

const networks: Record<string, Network> = {
  'newsokol.json': 'testnet',
  'newpoacore.json': 'mainnet',
  'zerlintest.json': 'zerlintestnet',
  'mumbai.json': 'mumbai',
  'polygon.json': 'polygon',
  'quomet.json': 'quomet',
  'marvolt.json': 'marvolt',
  'norelle.json': 'norelle',
};

/** Serves each network's address file: contract addresses, node URL and gas station URL. */
export const contractAddresses = (
  chainOf: (network: Network) => Promise<NetworkChain>,
  gasStationUrl: string,
): Service =>
  new Service().on('GET', '/contractAddresses/:file', async ({ params }) => {
    const network = networks[params['file']!];
    if (!network) return Response.json('There is no such network', { status: 404 });
    const { addresses, nodeUrl, chainId } = await chainOf(network);
    return {
      contractAdresses: addresses, // the misspelling is part of the format
      gasStation: `${gasStationUrl}/gasStation/${network}.json`,
      httpProvider: nodeUrl,
      chainId,
    };
  });
