import { CacheStrategyWrapper } from '../helpers/cache-strategy-wrapper.ts';
import { required } from '../helpers/required.ts';
import type { Strategies, StrategiesReturn, Strategy, StrategyReturn } from '../models/index.ts';
import { strategies as checks } from './strategies.ts';

/** The longest that a check may take, whatever the nodes do that it asks. In milliseconds. */
const timeLimit = 60_000;

/** One for the whole program. */
const verdicts = new CacheStrategyWrapper();

/** Like `executeStrategies`, but a verdict is reused for a while. */
export const executeStrategiesWithCache = (strategies: Strategies, tokenId?: string): Promise<StrategiesReturn> =>
  executeStrategies(strategies, tokenId, true);

/**
 * Whether the callers whose addresses stand in the records meet an access rule. Completes the records in place. One
 * check that fails, such as one whose node does not answer, fails the whole rule.
 */
export async function executeStrategies(
  strategies: Strategies,
  tokenId = '0',
  cache = false,
): Promise<StrategiesReturn> {
  // No chain is read for a rule with an unknown check.
  for (const strategy of strategies.flat()) findCheck(strategy);

  const run = (strategy: Strategy): Promise<StrategyReturn> => {
    strategy.addresses = (strategy.addresses ?? []).filter(Boolean);
    strategy.tokenId = tokenId;
    const check = () => withinTimeLimit(findCheck(strategy)(strategy));
    return cache ? verdicts.execute(strategy, check)! : check();
  };
  const answers = await Promise.all(strategies.map((group) => Promise.all(group.map(run))));
  return {
    isAuthorized: !answers.length || answers.some((group) => group.every(({ isAuthorized }) => isAuthorized)),
    strategies: answers,
  };
}

function findCheck(strategy: Strategy) {
  const name: unknown = strategy?.name;
  const check = checks.get(toCamelCase(String(name)));
  required(check !== undefined, `this strategy does not exist ${name}`);
  return check;
}

/** "erc-20-balance-of" and "erc20BalanceOf" both give "erc20BalanceOf". */
function toCamelCase(name: string): string {
  const words = name.replace(/([a-z\d])([A-Z])/g, '$1 $2').split(/[-_.\s]+/);
  return words
    .filter(Boolean)
    .map((word) => word.toLowerCase())
    .map((word, index) => (index ? word[0]!.toUpperCase() + word.slice(1) : word))
    .join('');
}

async function withinTimeLimit(check: Promise<StrategyReturn>): Promise<StrategyReturn> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<never>((_, fail) => {
    timer = setTimeout(() => fail(new Error('The access check takes too long')), timeLimit);
  });
  try {
    return await Promise.race([check, late]);
  } finally {
    clearTimeout(timer);
  }
}
