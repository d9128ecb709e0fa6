import type { ContractHandles } from '../../../../models/contracts.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { blockSince } from '../../../libs/chain-client/block-since.ts';
import type { ChainClient } from '../../../libs/chain-client/chain-client.ts';
import { ifExisting } from '../../../libs/chain-client/node-error.ts';
import type { Services } from '../../service.ts';

interface Reader {
  contracts: Pick<ContractHandles, 'smartAssetContract'>;
  web3: Pick<ChainClient, 'callPair' | 'getBlockNumber'>;
}

/** The addresses behind a certificate's id, as one node knows them at one moment. */
export interface Parties {
  owner: string;
  /** Empty for an id that is only reserved. Without an owner either, the node may not know the certificate yet. */
  issuer: string;
}

/** There is no such certificate, or its id is only reserved. */
export class NoIssuerError extends Error {}

/** Rejects on an outage, and with a `NoIssuerError`. Whatever has an issuer keeps it. */
export async function issuerOnChain(
  { contracts }: Pick<Reader, 'contracts'>,
  certificateId: ZerlinTokenId,
): Promise<string> {
  const issuer = await ifExisting(contracts.smartAssetContract.methods.issuerOf(certificateId).call());
  if (!issuer) throw new NoIssuerError(`Nobody has issued certificate ${certificateId}`);
  return issuer;
}

/**
 * Rejects on an outage. Many certificates are asked about in one request, unless the node refuses that. Don't keep the
 * answer that there is no issuer: a brand can reserve ids first, and issue their certificates later. With `since`, the
 * block of what is known to have happened, it also rejects if the node has not got that far.
 */
export async function partiesOnChain(
  { contracts, web3 }: Reader,
  certificateId: ZerlinTokenId,
  since?: number,
): Promise<Parties> {
  const { issuerOf, ownerOf } = contracts.smartAssetContract.methods;
  const ask = async (block?: number): Promise<Parties> => {
    const words = web3.callPair([ownerOf(certificateId), issuerOf(certificateId)], block);
    const addresses = words.map((word) => ifExisting(word.then((value) => `0x${value!.slice(-40)}`)));
    const [owner = '', issuer = ''] = await Promise.all(addresses);
    return { owner, issuer };
  };
  if (since === undefined) return ask().catch(async () => ask(await web3.getBlockNumber()));
  return ask(await blockSince(web3, since));
}

/** Anybody can reserve an id, and in the name of any wallet. Nobody owns a certificate by that. Rejects on an outage. */
export async function isOnlyReserved(
  { chain, contracts }: Services<'chain' | 'contracts'>,
  certificateId: ZerlinTokenId,
): Promise<boolean> {
  const { owner, issuer } = await partiesOnChain({ contracts, web3: chain.web3 }, certificateId);
  return !!owner && !issuer;
}
