import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import { ifExisting, readContractList } from '@zerlin/zerlinjs/kit';
import { required } from '../helpers/required.ts';
import type { Strategy, StrategyReturn } from '../models/index.ts';
import { compareWithMinimum, firstTokenOf, readBalances, type Contract } from './balances.ts';
import { getNameAndSymbolERC721, type Metadata } from './token-metadata.ts';
import { sumBN } from './whole-number.ts';

/** Whether the caller holds enough NFTs of one issuer, counted over the listed certificate contracts. */
export async function erc721BalanceOfIssuedBy(strategy: Strategy): Promise<StrategyReturn> {
  const { name, symbol, issuer } = (strategy.params ?? {}) as Metadata & { issuer?: string };
  required(typeof issuer === 'string' && issuer !== '', 'issuer is required');
  const [metadata, balances] = await Promise.all([
    name && symbol
      ? { name, symbol }
      : getNameAndSymbolERC721({ ...firstTokenOf(strategy), default: { name, symbol } }),
    readBalances(strategy, (contract, address) => countIssued(contract, address, issuer)),
  ]);
  const sum = sumBN(balances.flat().map(({ balanceOf }) => balanceOf));
  return {
    ...compareWithMinimum(strategy, sum, metadata),
    enrichedInformations: { ...metadata, logo: strategy.logo, acquireURLs: strategy.acquireURLs },
    details: { balances, sum },
  };
}

async function countIssued({ methods }: Contract, address: string, issuer: string): Promise<string> {
  const count = (await methods['balanceOf']!(address).call()) as string;
  const issuers = await readContractList(count, async (index) => {
    const tokenId = await methods['tokenOfOwnerByIndex']!(address, index).call();
    // Anybody can reserve an id in the name of the caller, which then has no issuer.
    return ifExisting(methods['issuerOf']!(tokenId).call() as Promise<string>);
  });
  return String(issuers.filter((each) => isSameAddress(each, issuer)).length);
}
