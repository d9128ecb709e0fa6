import { pause } from './pause.ts';

const mostQuestions = 5;
const interval = 2_000;

/**
 * Repeats the question for some seconds before it settles for a "no": a node or the indexing API can be behind the
 * chain, and then knows nothing of what has just happened. A failure is not repeated.
 */
export async function askAgain<Answer>(
  ask: () => Promise<Answer>,
  isFinal: (answer: Answer) => boolean,
): Promise<Answer> {
  for (let asked = 1; ; asked++) {
    const answer = await ask();
    if (isFinal(answer) || asked === mostQuestions) return answer;
    await pause(interval);
  }
}
