import { pause } from './pause.ts';

/** In milliseconds. */
const usualTime = 8_000;
const interval = 2_000;

/**
 * Repeats the question for some seconds before it settles for a "no": a node or the indexing API can be behind the
 * chain, and then knows nothing of what has just happened. A failure is not repeated.
 */
export async function askAgain<Answer>(
  ask: () => Promise<Answer>,
  isFinal: (answer: Answer) => boolean,
  askingTime = usualTime,
): Promise<Answer> {
  const end = Date.now() + askingTime;
  for (;;) {
    const answer = await ask();
    if (isFinal(answer) || Date.now() >= end) return answer;
    await pause(interval);
  }
}
