import type { ZerlinService } from '../../../core/account/zerlin.service';
import type { TokenSummary } from '../indexing/indexing-records';
import { ownsAny } from './owns-any';

/**
 * What the wallet owns, after a read in the background has `listed` it. Of several machines behind the indexing API's
 * address, one can be behind the others: a list that the chain contradicts changes nothing. Returns `known` itself if
 * nothing has changed. Rejects if something has gone and the chain can't confirm it.
 */
export async function ownedByNow(
  zerlin: ZerlinService,
  wallet: string,
  known: readonly TokenSummary[],
  listed: readonly TokenSummary[],
): Promise<readonly TokenSummary[]> {
  const [come, gone] = [without(listed, known), without(known, listed)];
  const hasChanged = come.length ? await ownsAny(zerlin, wallet, come).catch(() => true) : gone.length > 0;
  return hasChanged && !(await ownsAny(zerlin, wallet, gone)) ? listed : known;
}

function without(tokens: readonly TokenSummary[], others: readonly TokenSummary[]): TokenSummary[] {
  const keys = new Set(others.map(keyOf));
  return tokens.filter((token) => !keys.has(keyOf(token)));
}

const keyOf = ({ network, tokenId }: TokenSummary): string => `${network}/${tokenId}`;
