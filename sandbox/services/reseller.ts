import { deployment, type Network } from '@zerlin/deployment';
import type { NetworkChain } from '../chain/index.ts';
import { Service } from '../server.ts';
import { claimsOf, signerOfToken } from './access-token.ts';

/** A reseller's site. It takes a certificate from its owner, who has whitelisted the reseller for it before. */
export const resellerSite = (chain: (network: Network) => Promise<NetworkChain>): Service =>
  new Service().on('GET', '/orvelle', async ({ query }) => {
    const token = query.get('zerlinAccessToken') ?? '';
    const signer = await signerOfToken(token);
    const { chain: network, subId } = claimsOf(token);
    const contracts = await chain(network);
    if ((await contracts.read('smartAsset', 'ownerOf', [subId])) !== signer) throw new Error('Not the owner');
    const isWhitelisted = await contracts.read('whitelist', 'isWhitelisted', [subId, deployment.resellerAddress]);
    if (!isWhitelisted) throw new Error('The reseller is not whitelisted');
    return new Response(`<h1>Resell your item ${subId}</h1>`, { headers: { 'content-type': 'text/html' } });
  });
