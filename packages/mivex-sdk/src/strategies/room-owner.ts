import { ContractAddresses } from '../data/environment.ts';
import { required, requiredDefined } from '../helpers/required.ts';
import type { Strategy, StrategyReturn } from '../models/index.ts';
import { checkOwner } from './ownership.ts';
import { web3Factory } from './web3-factory.ts';

/** Whether the caller owns the room itself. */
export async function roomOwner(strategy: Strategy): Promise<StrategyReturn> {
  const { params, addresses = [], tokenId } = strategy;
  const chainId = params?.['chainId'] as string;
  requiredDefined(chainId, 'chainId must be defined');
  const chain = await web3Factory(chainId);
  required(Object.hasOwn(ContractAddresses, chainId), 'this chainId does not have a mivex nft contract');
  requiredDefined(tokenId, 'this tokenId is not defined');
  if (!addresses.length) return { isAuthorized: false, strategy };
  return checkOwner(strategy, {
    chain,
    contract: ContractAddresses[chainId]!,
    tokenId,
    name: `Room #${tokenId}`,
  });
}
