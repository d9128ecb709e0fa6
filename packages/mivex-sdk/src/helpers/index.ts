export { addDate } from './add-date.ts';
export { abbreviateStringNumber, abbreviateTokenBN, toWholeTokens } from './amounts.ts';
export { CacheStrategyWrapper } from './cache-strategy-wrapper.ts';
export { getNetworkInfo } from './get-network-info.ts';
export { getStrategyHelperFactory } from './get-strategy-helper-factory.ts';
export { isBrowser, isNode } from './host.ts';
export { required, requiredDefined, requiredType } from './required.ts';
export { TimedCache } from './timed-cache.ts';
