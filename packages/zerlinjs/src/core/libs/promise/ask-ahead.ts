import { HandOver } from './hand-over.ts';

/**
 * For a question that can be asked before its answer is needed. `ask` asks it, unless it has just been asked or
 * answered with the same arguments. `take` resolves with that answer, which serves only once, and otherwise asks anew.
 */
export function askAhead<Args extends unknown[], Answer>(question: (...args: Args) => Promise<Answer>) {
  const answers = new HandOver<Promise<Answer>>();

  function ask(...args: Args): Promise<Answer> {
    const about = args.join();
    const known = answers.find(about);
    if (known) return known;

    const answer = question(...args);
    answers.keep(about, answer);
    answer.then(
      () => answers.renew(answer),
      () => answers.forget(answer),
    );
    return answer;
  }

  function take(...args: Args): Promise<Answer> {
    const answer = ask(...args);
    answers.forget(answer);
    return answer;
  }

  return { ask, take };
}
