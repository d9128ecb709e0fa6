import type { ContractHandles } from '../../../../models/contracts.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import type { ChainClient } from '../../../libs/chain-client/chain-client.ts';
import { ifExisting } from '../../../libs/chain-client/node-error.ts';

interface Reader {
  contracts: Pick<ContractHandles, 'smartAssetContract'>;
  web3: Pick<ChainClient, 'callTogether'>;
}

/**
 * Empty for an id that is only reserved, which anybody can do in the name of any wallet. Rejects on an outage. Many
 * certificates are asked about in one request, unless the node refuses that.
 */
export function issuerOnChain({ contracts, web3 }: Reader, certificateId: ZerlinTokenId): Promise<string> {
  const question = contracts.smartAssetContract.methods.issuerOf(certificateId);
  const answer = web3.callTogether(question).then((word) => `0x${word!.slice(-40)}`);
  return ifExisting(answer).catch(() => ifExisting(question.call()));
}
