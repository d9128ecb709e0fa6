import { afterEach, expect, it, vi } from 'vitest';
import { confirmationTimeout, untilConfirmed } from './confirmation-timeout';

afterEach(() => vi.useRealTimers());

it('a transaction has its time even if the phone sleeps meanwhile', async () => {
  vi.useFakeTimers();
  const outcome = vi.fn();
  untilConfirmed(new Promise(() => undefined)).catch(({ name }: Error) => outcome(name));

  vi.setSystemTime(Date.now() + 3_600_000); // no timer fires in a sleeping phone
  await vi.advanceTimersByTimeAsync(confirmationTimeout - 1);
  expect(outcome).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(outcome).toHaveBeenCalledWith('UnconfirmedError');
});
