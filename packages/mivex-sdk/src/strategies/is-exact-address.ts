import { requiredType } from '../helpers/required.ts';
import { ErrorCode, type Strategy, type StrategyReturn } from '../models/index.ts';

/** Whether one of the caller's addresses is on a list. */
export async function isExactAddress(strategy: Strategy): Promise<StrategyReturn> {
  const allowed = strategy.params?.['addresses'] as string[];
  requiredType(allowed, 'array', 'addresses has to be an array');
  const lowerCase = new Set(allowed.map((address) => address.toLowerCase()));
  const isAuthorized = (strategy.addresses ?? []).some((address) => lowerCase.has(address.toLowerCase()));
  return {
    isAuthorized,
    strategy,
    message: isAuthorized ? 'Your wallet is authorized' : 'Your wallet is not authorized',
    code: isAuthorized ? ErrorCode.SUCCESS : ErrorCode.NOTENOUGH,
  };
}
