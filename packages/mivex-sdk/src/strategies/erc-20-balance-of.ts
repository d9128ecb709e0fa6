import { deployment } from '@zerlin/deployment';
import { abbreviateTokenBN } from '../helpers/amounts.ts';
import { requiredType } from '../helpers/required.ts';
import type { Strategy, StrategyReturn } from '../models/index.ts';
import { compareWithMinimum, firstTokenOf, minimumOf, readBalances, tokensOf } from './balances.ts';
import { getNameAdSymbolAndDecimalsERC20, toLabel } from './token-metadata.ts';
import { sumBN } from './whole-number.ts';

/** Whether the caller holds enough of an ERC-20 token, added up over the listed contracts. */
export async function erc20BalanceOf(strategy: Strategy, signal: AbortSignal): Promise<StrategyReturn> {
  const first = firstTokenOf(strategy);
  const [{ name, symbol, decimals: ownDecimals }, grouped] = await Promise.all([
    getNameAdSymbolAndDecimalsERC20({ ...first, default: undefined }),
    readBalances(strategy, signal),
  ]);
  const balances = grouped.flat();
  const sumWithDecimals = sumBN(balances.map(({ balanceOf }) => balanceOf));
  const decimals = ownDecimals ?? toLabel(first.default?.decimals);
  const verdict = compareWithMinimum(strategy, sumWithDecimals, {
    symbol: symbol ?? toLabel(first.default?.symbol),
    decimals,
  });
  const minimum = abbreviateTokenBN(minimumOf(strategy), decimals ?? 0);
  return {
    ...verdict,
    details: {
      decimals,
      sumWithDecimals,
      sum: abbreviateTokenBN(sumWithDecimals, decimals ?? 0).abbreviated,
      balances,
      minBalance: minimum.abbreviated,
      minBalanceWithDecimals: minimum.withoutDecimals,
    },
    // What the contract itself says: the substitutes are the words of whoever wrote the description.
    enrichedInformations: { logo: logoOf(strategy), symbol, name, acquireURLs: strategy.acquireURLs },
  };
}

function logoOf(strategy: Strategy): string {
  if (strategy.logo) return strategy.logo;
  const known = tokensOf(strategy).find(({ chainId }) => chainId === '1' || chainId === '137');
  return known && strategy.name.includes('erc-20')
    ? getImageUrl(known.address, known.chainId)
    : `${deployment.rooms.metadata}/assets/default-icon.png`;
}

/** The token's picture in the public store of logos. */
function getImageUrl(token: string, chainId: string): string {
  requiredType(chainId, 'string', 'chainId should be a string');
  requiredType(token, 'string', 'token should be a string');
  const chain = chainId === '1' ? 'ethereum' : 'polygon';
  return `${deployment.rooms.tokenLogos}/zapper-fi-assets/tokens/${chain}/${token.toLowerCase()}.png`;
}
