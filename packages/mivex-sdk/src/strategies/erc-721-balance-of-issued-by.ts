import { isSameAddress, type createContract } from '@zerlin/zerlinjs/kit';
import { mapWithLimit } from '@zerlin/zerlinjs/promise';
import { required } from '../helpers/required.ts';
import type { Strategy } from '../models/strategy.ts';
import type { StrategyReturn } from '../models/strategy-return.ts';
import { compareWithMinimum, readBalances, readLimit, tokensOf } from './balances.ts';
import { getNameAndSymbolERC721, type Metadata } from './token-metadata.ts';
import { sumBN } from './whole-number.ts';

/** A forged contract may claim any number of tokens, and each costs two reads. */
const mostTokens = 10_000;

/** Whether the caller holds enough NFTs of one issuer, counted over the listed certificate contracts. */
export async function erc721BalanceOfIssuedBy(strategy: Strategy): Promise<StrategyReturn> {
  const { name, symbol, issuer } = (strategy.params ?? {}) as Metadata & { issuer?: string };
  required(typeof issuer === 'string' && issuer !== '', 'issuer is required');
  const [metadata, balances] = await Promise.all([
    name && symbol ? { name, symbol } : readFirst(strategy, { name, symbol }),
    readBalances(strategy, (contract, address) => countIssued(contract, address, issuer!)),
  ]);
  const sum = sumBN(balances.flat().map(({ balanceOf }) => balanceOf));
  return {
    ...compareWithMinimum(strategy, sum, metadata),
    enrichedInformations: { ...metadata, logo: strategy.logo, acquireURLs: strategy.acquireURLs },
    details: { balances, sum },
  };
}

async function readFirst(strategy: Strategy, substitutes: Metadata): Promise<Metadata> {
  const [first] = tokensOf(strategy);
  required(first !== undefined, 'tokens must name a token');
  return getNameAndSymbolERC721({ ...first!, default: substitutes });
}

async function countIssued({ methods }: ReturnType<typeof createContract>, address: string, issuer: string) {
  const count = Number(await methods['balanceOf']!(address).call());
  required(count <= mostTokens, `${address} holds too many tokens to check`);
  const isIssued = await mapWithLimit([...Array(count).keys()], readLimit, async (index) => {
    const tokenId = await methods['tokenOfOwnerByIndex']!(address, index).call();
    return isSameAddress((await methods['issuerOf']!(tokenId).call()) as string, issuer);
  });
  return String(isIssued.filter(Boolean).length);
}
