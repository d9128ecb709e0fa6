/** Milliseconds for which an answer may be used. */
const lifetime = 5000;

/**
 * For a question that can be asked before its answer is needed. `ask` asks it, unless it has just been asked with the
 * same arguments. `take` resolves with that answer, which serves only once, and otherwise asks anew.
 */
export function askAhead<Args extends unknown[], Answer>(question: (...args: Args) => Promise<Answer>) {
  let latest: { about: string; askedAt: number; answer: Promise<Answer> } | undefined;

  function ask(...args: Args): Promise<Answer> {
    const about = args.join();
    const isFresh = latest && Math.abs(Date.now() - latest.askedAt) < lifetime;
    if (latest?.about === about && isFresh) return latest.answer;

    const asked = (latest = { about, askedAt: Date.now(), answer: question(...args) });
    asked.answer.catch(() => {
      if (latest === asked) latest = undefined;
    });
    return asked.answer;
  }

  function take(...args: Args): Promise<Answer> {
    const answer = ask(...args);
    latest = undefined;
    return answer;
  }

  return { ask, take };
}
