import { deployment } from '@zerlin/deployment';
import type { NETWORK } from './network.ts';

const files: Readonly<Record<NETWORK, string>> = {
  polygon: 'polygon.json',
  mumbai: 'mumbai.json',
  testnet: 'newsokol.json',
  mainnet: 'newpoacore.json',
  zerlintestnet: 'zerlintest.json',
  quomet: 'quomet.json',
  marvolt: 'marvolt.json',
  norelle: 'norelle.json',
};

/** Where each network's contract addresses are listed. */
export const networkURL = Object.fromEntries(
  Object.entries(files).map(([network, file]) => [
    network,
    `${deployment.services.contracts}/contractAddresses/${file}`,
  ]),
) as Readonly<Record<NETWORK, string>>;
