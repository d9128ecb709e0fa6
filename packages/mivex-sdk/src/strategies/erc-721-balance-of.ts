import { abbreviateTokenBN } from '../helpers/amounts.ts';
import type { Strategy, StrategyReturn } from '../models/index.ts';
import { compareWithMinimum, firstTokenOf, minimumOf, readBalances } from './balances.ts';
import { getNameAndSymbolERC721, type Metadata } from './token-metadata.ts';
import { sumBN } from './whole-number.ts';

/** Whether the caller holds enough NFTs, counted over the listed contracts. */
export async function erc721BalanceOf(strategy: Strategy, signal: AbortSignal): Promise<StrategyReturn> {
  const [metadata, grouped] = await Promise.all([
    getNameAndSymbolERC721({ ...firstTokenOf(strategy), default: strategy.params as Metadata }),
    readBalances(strategy, signal),
  ]);
  const balances = grouped.flat();
  const sum = sumBN(balances.map(({ balanceOf }) => balanceOf));
  const verdict = compareWithMinimum(strategy, sum, metadata);
  const { abbreviated } = abbreviateTokenBN(minimumOf(strategy), 0);
  return {
    ...verdict,
    enrichedInformations: { ...metadata, logo: strategy.logo, acquireURLs: strategy.acquireURLs },
    details: { sum, balances, minBalance: abbreviated, minBalanceWithDecimals: abbreviated },
  };
}
