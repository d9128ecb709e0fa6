/**
 * Guards an action against double taps. A call made while the action is running does not start it again: it gets the
 * running call's promise, and its arguments are ignored. With `keyOf`, only calls with the same key wait for each other.
 */
export function singleFlight<Args extends unknown[], Result>(
  action: (...args: Args) => Promise<Result>,
  keyOf: (...args: Args) => string = () => '',
): (...args: Args) => Promise<Result> {
  const running = new Map<string, Promise<Result>>();
  return (...args) => {
    const key = keyOf(...args);
    const call = running.get(key) ?? action(...args).finally(() => running.delete(key));
    running.set(key, call);
    return call;
  };
}
