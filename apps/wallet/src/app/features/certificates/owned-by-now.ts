import type { ChainType } from '../../../config/chain-types';
import type { ZerlinService } from '../../core/account/zerlin.service';
import { isPending, type CertificatesGroupedByIssuer } from './held-certificate';
import type { TokenSummary } from './indexing-records';
import { ownsAny } from './owns-any';
import type { ZerlinBlockchainProxyService } from './zerlin-blockchain-proxy.service';

/**
 * What the wallet owns, for a read that nobody has asked for. Of several machines behind the indexing API's address, one
 * can be behind the others: a list that the chain contradicts changes nothing. Returns `known` itself if nothing has
 * changed. Rejects if the API is out of reach, or if something has gone and the chain can't confirm it.
 */
export async function ownedByNow(
  indexing: ZerlinBlockchainProxyService,
  zerlin: ZerlinService,
  [chainType, wallet]: [ChainType, string],
  known: readonly TokenSummary[],
): Promise<readonly TokenSummary[]> {
  const listed = await indexing.getTokens(chainType, wallet);
  const [come, gone] = [without(listed, known), without(known, listed)];
  const hasChanged = come.length ? await ownsAny(zerlin, wallet, come).catch(() => true) : gone.length > 0;
  return hasChanged && !(await ownsAny(zerlin, wallet, gone)) ? listed : known;
}

/** Without the pending ones. */
export const tokensIn = (grouping: CertificatesGroupedByIssuer): TokenSummary[] =>
  Object.entries(grouping).flatMap(([issuer, certificates]) =>
    certificates
      .filter((certificate) => !isPending(certificate))
      .map(({ network, certificateId }) => ({ network, tokenId: certificateId, issuer })),
  );

function without(tokens: readonly TokenSummary[], others: readonly TokenSummary[]): TokenSummary[] {
  const keys = new Set(others.map(keyOf));
  return tokens.filter((token) => !keys.has(keyOf(token)));
}

const keyOf = ({ network, tokenId }: TokenSummary): string => `${network}/${tokenId}`;
