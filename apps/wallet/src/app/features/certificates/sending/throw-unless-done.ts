import { withTimeout } from '@zerlin/zerlinjs/promise';
import { isUnconfirmed } from '@zerlin/zerlinjs/unreachable';
import { UnreachableError } from '../../../core/platform/failures';
import { recheckTimeout } from '../reading/read-timeout';

/**
 * After the failure of a transaction, asks the chain whether it has gone through all the same. If not, rejects with the
 * failure, or with an `UnreachableError` if the chain has not answered either.
 */
export async function throwUnlessDone(failure: unknown, isDone: () => Promise<boolean | undefined>): Promise<void> {
  const answer = await withTimeout(recheckTimeout, isDone()).catch(() => undefined);
  if (answer) return;
  throw answer === undefined && !isUnconfirmed(failure)
    ? new UnreachableError('The chain has not answered', { cause: failure })
    : failure;
}
