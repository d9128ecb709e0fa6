import { required } from '../helpers/required.ts';
import { shorten } from '../helpers/shorten.ts';
import type { Strategy, StrategyReturn } from '../models/index.ts';
import { EnvironmentService } from '../network/environment-service.ts';
import { checkOwner } from './ownership.ts';
import { web3Factory } from './web3-factory.ts';

/** Whether the caller owns one given NFT, on the environment's chain unless `params.chainId` names another. */
export async function erc721OwnerOf(strategy: Strategy): Promise<StrategyReturn> {
  const {
    address,
    tokenId,
    chainId = new EnvironmentService().environment.chainId,
  } = (strategy.params ?? {}) as Partial<Record<string, string>>;
  required(Boolean(address), 'erc20 address is required');
  required(isSet(tokenId), 'tokenId is required');
  return checkOwner(strategy, {
    chain: await web3Factory(chainId),
    contract: shorten(address),
    tokenId,
    name: shorten(tokenId),
  });
}

/** The id of the first token may be 0. */
const isSet = (tokenId: unknown): boolean => tokenId === 0 || Boolean(tokenId);
