import { mapWithLimit } from '@zerlin/zerlinjs/promise';
import { CacheStrategyWrapper } from '../helpers/cache-strategy-wrapper.ts';
import { required } from '../helpers/required.ts';
import { shorten } from '../helpers/shorten.ts';
import type { Strategies, StrategiesReturn, Strategy, StrategyReturn } from '../models/index.ts';
import { strategies as checks } from './strategies.ts';
import { withinTimeLimit } from './time-limit.ts';

/** Anybody can open a room, and write thousands of checks into its rules. */
const checksAtOnce = 10;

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
  tokenId?: string,
  cache?: boolean,
): Promise<StrategiesReturn> {
  const [answer] = await executeRules([strategies], tokenId, cache);
  return answer!;
}

/** Like `executeStrategies` for each of a room's rules, which share its limits. */
export async function executeRules(
  rules: readonly Strategies[],
  tokenId = '0',
  cache = false,
): Promise<StrategiesReturn[]> {
  const all = rules.flat(2);
  // No chain is read for a rule with an unknown check.
  for (const strategy of all) findCheck(strategy);

  const run = async (strategy: Strategy): Promise<StrategyReturn> => {
    strategy.addresses = (strategy.addresses ?? []).filter(Boolean);
    strategy.tokenId = tokenId;
    const check = () => withinTimeLimit((signal) => findCheck(strategy)(strategy, signal));
    return cache ? verdicts.execute(strategy, check)! : check();
  };
  const answers = await withinTimeLimit((signal) =>
    mapWithLimit(all, checksAtOnce, async (strategy) => {
      signal.throwIfAborted();
      return run(strategy);
    }),
  );
  return rules.map((rule) => {
    const groups = rule.map((group) => answers.splice(0, group.length));
    const isAuthorized = !groups.length || groups.some((group) => group.every((verdict) => verdict.isAuthorized));
    return { isAuthorized, strategies: groups };
  });
}

function findCheck(strategy: Strategy) {
  const name = shorten(strategy?.name); // a forged one can have millions of words
  const check = checks.get(toCamelCase(name));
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
