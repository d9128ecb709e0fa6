import { isSameAddress, isUnset } from '@zerlin/zerlinjs/addresses';
import { createContract, isNodeOutage, type ChainClient } from '@zerlin/zerlinjs/kit';
import { erc721ABI } from '../data/abi.ts';
import { ErrorCode, type Strategy, type StrategyReturn } from '../models/index.ts';
import { toWholeNumber } from './whole-number.ts';

/** The verdict on whether the first of the caller's addresses owns an NFT. `name` is for the message. */
export async function checkOwner(
  strategy: Strategy,
  { chain, contract, tokenId, name }: { chain: ChainClient; contract: string; tokenId: unknown; name: string },
): Promise<StrategyReturn> {
  const owner = await readOwner(chain, contract, tokenId);
  const [address = ''] = strategy.addresses ?? [];
  const isAuthorized = !isUnset(owner) && isSameAddress(owner, address);
  return {
    isAuthorized,
    strategy,
    message: `You are ${isAuthorized ? '' : 'not '}the owner of ${name}`,
    code: isAuthorized ? ErrorCode.SUCCESS : ErrorCode.NOTOWNER,
  };
}

/** A contract refuses to name the owner of a token that was not minted, or is burnt. Rejects if the node fails. */
async function readOwner(chain: ChainClient, contract: string, tokenId: unknown): Promise<string | undefined> {
  try {
    const { methods } = createContract(chain, erc721ABI, contract);
    return (await methods['ownerOf']!(toWholeNumber(tokenId)).call()) as string;
  } catch (error) {
    if (isNodeOutage(error)) throw error;
    return undefined;
  }
}
