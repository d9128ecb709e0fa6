/**
 * Guards an action against double taps. A call made while the action is running does not start it again: it gets the
 * running call's promise, and its arguments are ignored.
 */
export function singleFlight<Args extends unknown[], Result>(
  action: (...args: Args) => Promise<Result>,
): (...args: Args) => Promise<Result> {
  let running: Promise<Result> | undefined;
  return (...args) => (running ??= action(...args).finally(() => (running = undefined)));
}
