import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import { createContract, ifExisting, type ChainClient } from '@zerlin/zerlinjs/kit';
import { erc721ABI } from '../data/abi.ts';
import { ErrorCode, type Strategy, type StrategyReturn } from '../models/index.ts';
import { toWholeNumber } from './whole-number.ts';

/** The verdict on whether the first of the caller's addresses owns an NFT. `name` is for the message. */
export async function checkOwner(
  strategy: Strategy,
  { chain, contract, tokenId, name }: { chain: ChainClient; contract: string; tokenId: unknown; name: string },
): Promise<StrategyReturn> {
  const owner = await readOwner(chain, contract, tokenId).catch(() => undefined);
  // No failure: that would also keep out whoever may enter by another rule.
  if (owner === undefined) return { isAuthorized: false, strategy };
  const [address = ''] = strategy.addresses ?? [];
  const isAuthorized = Boolean(owner) && isSameAddress(owner, address);
  return {
    isAuthorized,
    strategy,
    message: `You are ${isAuthorized ? '' : 'not '}the owner of ${name}`,
    code: isAuthorized ? ErrorCode.SUCCESS : ErrorCode.NOTOWNER,
  };
}

/** Empty for a token that was not minted, or is burnt. Rejects if the chain can't say, as during an outage. */
async function readOwner(chain: ChainClient, contract: string, tokenId: unknown): Promise<string> {
  const { methods } = createContract(chain, erc721ABI, contract);
  return ifExisting(methods['ownerOf']!(toWholeNumber(tokenId)).call() as Promise<string>);
}
