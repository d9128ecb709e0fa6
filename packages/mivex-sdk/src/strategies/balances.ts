import { createContract } from '@zerlin/zerlinjs/kit';
import { mapWithLimit, memoizeFetch } from '@zerlin/zerlinjs/promise';
import { erc721ABI } from '../data/abi.ts';
import { required, requiredDefined, requiredType } from '../helpers/required.ts';
import { shorten } from '../helpers/shorten.ts';
import { ErrorCode, type Strategy, type StrategyReturn } from '../models/index.ts';
import { minMaxMessage } from './amount-texts.ts';
import type { Metadata } from './token-metadata.ts';
import { web3Factory } from './web3-factory.ts';
import { toWholeNumber } from './whole-number.ts';

/** A contract on a chain: a member of `params.tokens`. */
export interface TokenEntry {
  address: string;
  chainId: string;
  /** Of an ERC-20 token: stands in for what the contract does not answer. */
  default?: Metadata;
}

/** Host apps get these members in this order. */
export interface Balance {
  address: string;
  balanceOf: string;
  chainId: string;
}

/** A room's description may list thousands. */
const tokensAtOnce = 8;

export type Contract = ReturnType<typeof createContract>;

const balanceOf = async ({ methods }: Contract, address: string): Promise<string> =>
  (await methods['balanceOf']!(address).call()) as string;

export function tokensOf({ params }: Strategy): TokenEntry[] {
  const tokens = params?.['tokens'] as TokenEntry[];
  requiredType(tokens, 'array', 'tokens has to be an array');
  for (const token of tokens) {
    requiredDefined(token?.address, 'address of token is required');
    requiredDefined(token.chainId, 'chainId of token is required');
  }
  return tokens;
}

/** The first listed token, which gives the check its symbol, name and decimals. */
export function firstTokenOf(strategy: Strategy): TokenEntry {
  const [first] = tokensOf(strategy);
  required(first !== undefined, 'tokens must name a token');
  return first;
}

/** What each of the caller's addresses holds of each token, as `count` tells. */
export async function readBalances(strategy: Strategy, signal: AbortSignal, count = balanceOf): Promise<Balance[][]> {
  const { addresses = [] } = strategy;
  requiredType(addresses, 'array', 'addresses has to an array');
  const clientOf = memoizeFetch(web3Factory);
  return mapWithLimit(tokensOf(strategy), tokensAtOnce, async ({ address: token, chainId }) => {
    signal.throwIfAborted();
    const contract = createContract(await clientOf(chainId), erc721ABI, shorten(token)); // ERC-20 has the same `balanceOf`
    return Promise.all(
      addresses.map(async (address) => ({ address, balanceOf: await count(contract, address), chainId })),
    );
  });
}

export const minimumOf = ({ params }: Strategy): string => toWholeNumber(params?.['minBalance']).toString();

/** The verdict on what the caller holds in all. With `isPart`, there may be more than `balance`. */
export function compareWithMinimum(
  strategy: Strategy,
  balance: string,
  { symbol, decimals }: Metadata,
  isPart = false,
): StrategyReturn {
  const amountRequired = minimumOf(strategy);
  const isAuthorized = BigInt(balance) >= BigInt(amountRequired);
  return {
    isAuthorized,
    strategy,
    message: minMaxMessage({ symbol, decimals, balance, amountRequired, isPart }),
    code: isAuthorized ? ErrorCode.SUCCESS : ErrorCode.NOTENOUGH,
  };
}
