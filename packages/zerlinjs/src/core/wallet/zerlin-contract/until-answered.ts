import { pause } from '../../libs/promise/pause.ts';

const firstPause = 100;
const longestPause = 2_000;
/** Milliseconds that a round counts at most. If it took longer, the phone has slept. */
const longestRound = 32_000;

/** Seconds for which the node is asked. */
export const askingSeconds = 750;

/**
 * Repeats a question to the node, with backoff, until it is answered; neither a failed request nor undefined is an
 * answer. Gives up with undefined once it has asked for too long, not counting the time in which the phone slept.
 */
export async function untilAnswered<Answer>(ask: () => Promise<Answer | undefined>): Promise<Answer | undefined> {
  let waited = 0;
  for (let wait = firstPause; ; wait = Math.min(2 * wait, longestPause)) {
    const start = Date.now();
    const answer = await ask().catch(() => undefined);
    if (answer !== undefined || waited >= askingSeconds * 1000) return answer;
    await pause(wait);
    waited += Math.min(Date.now() - start, longestRound);
  }
}
