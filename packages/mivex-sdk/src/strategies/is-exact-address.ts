import { requiredType } from '../helpers/required.ts';
import { ErrorCode, type Strategy, type StrategyReturn } from '../models/index.ts';

/** In lower case, by list. Only of read-only lists, which all visitors of a room share. */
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
  // Looked at first, as a forged list can have megabytes before what is no text.
  if (!allowed.every((address) => typeof address === 'string')) throw new TypeError('addresses has to hold texts');
  const guests = new Set(allowed.map((address) => address.toLowerCase()));
  if (Object.isFrozen(allowed)) sharedGuests.set(allowed, guests);
  return guests;
}
