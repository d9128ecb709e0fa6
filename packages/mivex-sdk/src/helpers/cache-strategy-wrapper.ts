import type { Strategy, StrategyReturn } from '../models/index.ts';
import { countMembers, digestOf } from './shared-checks.ts';
import { TimedCache } from './timed-cache.ts';

/** Milliseconds. */
const cacheTimeout = { authorized: 60_000, notAuthorized: 10_000 };

/** In members of all remembered checks: enough for 50,000. A stranger's room can have hundreds for each visitor. */
const mostMembers = 300_000;

/** Remembers the verdicts on access checks. Those who ask while a check runs wait for the same run. */
export class CacheStrategyWrapper {
  readonly #verdicts = new TimedCache<Promise<StrategyReturn>>(mostMembers);

  /** Gives nothing when `run` throws instead of returning a promise. */
  execute(strategy: Strategy, run: () => Promise<StrategyReturn>): Promise<StrategyReturn> | undefined {
    if (!this.exist(strategy)) this.#start(strategy, run);
    return this.getStrategyCache(strategy);
  }

  exist(strategy: Strategy): boolean {
    return this.getStrategyCache(strategy) !== undefined;
  }

  getStrategyCache(strategy: Strategy): Promise<StrategyReturn> | undefined {
    return this.#verdicts.get(this.keyMaker(strategy));
  }

  addStrategyCache(strategy: Strategy, verdict: Promise<StrategyReturn>, timeout: number): void {
    this.#verdicts.set(this.keyMaker(strategy), verdict, timeout, countMembers(strategy));
  }

  deleteStraetgyCache(strategy: Strategy): void {
    this.#verdicts.delete(this.keyMaker(strategy));
  }

  /** The same text for two records with the same members, whatever their order. */
  keyMaker(strategy: Strategy): string {
    return JSON.stringify([digestOf(strategy), strategy.addresses, strategy.tokenId]);
  }

  #start(strategy: Strategy, run: () => Promise<StrategyReturn>): void {
    let verdict: Promise<StrategyReturn>;
    try {
      verdict = run();
    } catch {
      return;
    }
    this.addStrategyCache(strategy, verdict, cacheTimeout.authorized);
    verdict.then(
      ({ isAuthorized }) => {
        if (isAuthorized === false) this.addStrategyCache(strategy, verdict, cacheTimeout.notAuthorized);
      },
      () => this.deleteStraetgyCache(strategy),
    );
  }
}
