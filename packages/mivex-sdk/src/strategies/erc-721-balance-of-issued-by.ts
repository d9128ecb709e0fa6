import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import { ifExisting, readContractList } from '@zerlin/zerlinjs/kit';
import { required } from '../helpers/required.ts';
import { shorten } from '../helpers/shorten.ts';
import type { Strategy, StrategyReturn } from '../models/index.ts';
import { compareWithMinimum, firstTokenOf, minimumOf, readBalances, type Contract } from './balances.ts';
import { getNameAndSymbolERC721, toLabel, type Metadata } from './token-metadata.ts';
import { sumBN } from './whole-number.ts';

/** Whether the caller holds enough NFTs of one issuer, counted over the listed certificate contracts. */
export async function erc721BalanceOfIssuedBy(strategy: Strategy, signal: AbortSignal): Promise<StrategyReturn> {
  const params = (strategy.params ?? {}) as Metadata & { issuer?: string };
  const [issuer, name, symbol] = [params.issuer, toLabel(params.name), toLabel(params.symbol)];
  required(typeof issuer === 'string' && issuer !== '', 'issuer is required');
  const counter = countIssued(shorten(issuer), BigInt(minimumOf(strategy)), signal);
  const [metadata, grouped] = await Promise.all([
    name && symbol
      ? { name, symbol }
      : getNameAndSymbolERC721({ ...firstTokenOf(strategy), default: { name, symbol } }),
    readBalances(strategy, signal, counter.count),
  ]);
  // Host apps get these members in another order than from the other checks.
  const balances = grouped.map((entries) => entries.map(({ chainId, ...balance }) => ({ chainId, ...balance })));
  const sum = sumBN(balances.flat().map(({ balanceOf }) => balanceOf));
  return {
    ...compareWithMinimum(strategy, sum, metadata, counter.isPart),
    enrichedInformations: { ...metadata, logo: strategy.logo, acquireURLs: strategy.acquireURLs },
    details: { balances, sum },
  };
}

/** Counts no further than to `enough`, as anybody can reserve thousands of ids in the name of the caller. */
function countIssued(issuer: string, enough: bigint, signal: AbortSignal) {
  let found = 0;
  const counter = { isPart: false, count };
  return counter;

  async function count({ methods }: Contract, address: string): Promise<string> {
    const length = (await methods['balanceOf']!(address).call()) as string;
    const matches = await readContractList(length, async (step) => {
      signal.throwIfAborted();
      if (found >= enough) {
        counter.isPart = true;
        return false;
      }
      // From both ends: what was reserved lies together, before or behind the certificates.
      const index = step % 2 ? Number(length) - (step + 1) / 2 : step / 2;
      const tokenId = await methods['tokenOfOwnerByIndex']!(address, index).call();
      const itsIssuer = await ifExisting(methods['issuerOf']!(tokenId).call() as Promise<string>); // none if reserved
      const isMatch = isSameAddress(itsIssuer, issuer);
      found += Number(isMatch);
      return isMatch;
    });
    return String(matches.filter(Boolean).length);
  }
}
