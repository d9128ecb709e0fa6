import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import { askAgain, withTimeout } from '@zerlin/zerlinjs/promise';
import type { ZerlinService } from '../../../core/account/zerlin.service';
import type { TokenSummary } from '../indexing/indexing-records';
import { readParties } from '../reading/read-parties';
import { readTimeout } from '../reading/read-timeout';

/** How many certificates one request asks about. */
const together = 30;

/**
 * Whether the chain says that the wallet owns one of these certificates, whichever. Rejects if it can't say. A node can be
 * some seconds behind the sale of the last one, so a "yes" is asked again before it counts.
 */
export function ownsAny(zerlin: ZerlinService, wallet: string, tokens: readonly TokenSummary[]): Promise<boolean> {
  const owns = async ({ network, tokenId }: TokenSummary): Promise<boolean> => {
    const { owner, issuer } = await readParties(await zerlin.waitForWallet(network), tokenId);
    return !!issuer && isSameAddress(owner, wallet);
  };
  const ask = async (): Promise<boolean> => {
    for (let start = 0; start < tokens.length; start += together) {
      const answers = tokens.slice(start, start + together).map(owns);
      if ((await withTimeout(readTimeout, Promise.all(answers))).includes(true)) return true;
    }
    return false;
  };
  return askAgain(ask, (ownsOne) => !ownsOne);
}
