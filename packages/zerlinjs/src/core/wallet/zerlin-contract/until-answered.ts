import { pause } from '../../libs/promise/pause.ts';

const firstPause = 100;
const longestPause = 2_000;

/** Seconds for which the node is asked. */
export const patience = 750;

/**
 * Repeats a question to the node, with backoff, until it is answered; neither a failed request nor undefined is an
 * answer. Gives up with undefined. The time limit counts only the pauses, because a phone may sleep meanwhile.
 */
export async function untilAnswered<Answer>(ask: () => Promise<Answer | undefined>): Promise<Answer | undefined> {
  let waited = 0;
  for (let wait = firstPause; ; wait = Math.min(2 * wait, longestPause)) {
    const answer = await ask().catch(() => undefined);
    if (answer !== undefined || waited >= patience * 1000) return answer;
    await pause(wait);
    waited += wait;
  }
}
