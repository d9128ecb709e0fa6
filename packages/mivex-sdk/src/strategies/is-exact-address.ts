import { requiredType } from '../helpers/required.ts';
import { ErrorCode, type Strategy, type StrategyReturn } from '../models/index.ts';

/** The addresses of a list in lower case. Kept only for read-only lists, which all visitors of a room share. */
const sharedGuests = new WeakMap<readonly string[], Set<string>>();

/** Whether one of the caller's addresses is on a list. */
export async function isExactAddress(strategy: Strategy): Promise<StrategyReturn> {
  const allowed = strategy.params?.['addresses'] as string[];
  requiredType(allowed, 'array', 'addresses has to be an array');
  const guests = guestsOf(allowed);
  const isAuthorized = (strategy.addresses ?? []).some((address) => guests.has(address.toLowerCase()));
  return {
    isAuthorized,
    strategy,
    message: isAuthorized ? 'Your wallet is authorized' : 'Your wallet is not authorized',
    code: isAuthorized ? ErrorCode.SUCCESS : ErrorCode.NOTENOUGH,
  };
}

function guestsOf(allowed: readonly string[]): Set<string> {
  const known = sharedGuests.get(allowed);
  if (known) return known;
  // Check the types before anything is copied: a forged list can have megabytes of text before an entry that is none.
  if (!allowed.every((address) => typeof address === 'string')) throw new TypeError('addresses has to hold texts');
  const guests = new Set(allowed.map((address) => address.toLowerCase()));
  if (Object.isFrozen(allowed)) sharedGuests.set(allowed, guests);
  return guests;
}
