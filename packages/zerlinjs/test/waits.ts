import { setTimeout } from 'node:timers/promises';
import type { Sandbox } from '@zerlin/sandbox';

/** Milliseconds without a new request, after which no more come until one is answered. */
const quiet = 250;

/**
 * Holds the replies to all requests of `read`, and answers them in rounds: together, once no more requests come. So each
 * round is one wait for the network, on a slow machine too. Gives the names of each round's requests, each name once.
 */
export async function answerInRounds(sandbox: Sandbox, read: () => Promise<unknown>): Promise<string[][]> {
  await sandbox.calm();
  let answer = holdReplies();
  let isDone = false;
  const reading = read().finally(() => (isDone = true));
  reading.catch(() => undefined);

  const rounds: string[][] = [];
  let counted = new Set(sandbox.asked());
  while (!isDone) {
    for (let asked = -1; asked < sandbox.asked().length; await setTimeout(quiet)) asked = sandbox.asked().length;
    const requests = sandbox.asked();
    const names = requests.filter((request) => !counted.has(request)).map(({ name }) => name);
    if (isDone || !names.length) continue;
    counted = new Set(requests);
    rounds.push([...new Set(names)].sort());
    const answerRound = answer;
    answer = holdReplies();
    answerRound();
  }
  answer();
  await reading;
  return rounds;

  function holdReplies(): () => void {
    let release!: () => void;
    sandbox.delayReplies(new Promise<void>((resolve) => (release = resolve)));
    return release;
  }
}
