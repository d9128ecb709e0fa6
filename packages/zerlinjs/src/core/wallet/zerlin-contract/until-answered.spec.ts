import { afterEach, expect, it, vi } from 'vitest';
import { untilAnswered } from './until-answered.ts';

afterEach(() => vi.useRealTimers());

it('a node that hangs holds up the wallet’s next transaction for some minutes, not hours', async () => {
  vi.useFakeTimers();
  const hang = () => new Promise<never>((_, reject) => setTimeout(reject, 30_000));
  const outcome = vi.fn();
  void untilAnswered(hang).then(outcome);

  await vi.advanceTimersByTimeAsync(14 * 60_000);
  expect(outcome).toHaveBeenCalledWith(undefined);
});
