/*
 * Answers requests for a network's address file with values from that network's chain, which it
 * finds by the file name.
 */
import type { Network } from '@zerlin/deployment';
import type { NetworkChain } from '../chain/index.ts';
import { Service } from '../server.ts';

const files: Record<Network, string> = {
  testnet: 'newsokol.json',
  mainnet: 'newpoacore.json',
  zerlintestnet: 'zerlintest.json',
  mumbai: 'mumbai.json',
  polygon: 'polygon.json',
  quomet: 'quomet.json',
  marvolt: 'marvolt.json',
  norelle: 'norelle.json',
};

/** Serves each network's address file: contract addresses, node URL and gas station URL. */
export const contractAddresses = (
  chainOf: (network: Network) => Promise<NetworkChain>,
  gasStationUrl: string,
): Service =>
  new Service().on('GET', '/contractAddresses/:file', async ({ params }) => {
    // Looks the table up in reverse: `newsokol.json` gives `testnet`. An unlisted name ends in a
    // 404 before `chainOf` is called.
    const network = (Object.keys(files) as Network[]).find((name) => files[name] === params['file']);
    if (!network) return Response.json('There is no such network', { status: 404 });
    const { addresses, nodeUrl, chainId } = await chainOf(network);
    // These two chain ids share the path `/v2`. With any other, the path takes the network's name,
    // not the requested file's, as in `/gasStation/testnet.json`.
    const isPolygon = [137, 80001].includes(chainId);
    return {
      contractAdresses: addresses, // the misspelling is part of the format
      gasStation: gasStationUrl + (isPolygon ? '/v2' : `/gasStation/${network}.json`),
      httpProvider: nodeUrl,
      chainId,
    };
  });
