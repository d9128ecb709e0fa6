import { pause } from './pause.ts';

/** In milliseconds. */
const firstPause = 400;
const longestPause = 3_200;

/**
 * Repeats a question to a node until `willDo` likes the answer. After some ten seconds it settles for the last one. The
 * pauses grow, and differ by chance, as questions that were refused together would otherwise come back together.
 */
export async function askPatiently<Answer>(
  ask: () => Promise<Answer>,
  willDo: (answer: Answer) => boolean | Promise<boolean>,
): Promise<Answer> {
  for (let wait = firstPause; ; wait *= 2) {
    const answer = await ask();
    if (wait > longestPause || (await willDo(answer))) return answer;
    await pause(wait * (1 + Math.random()));
  }
}
