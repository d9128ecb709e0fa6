import { afterEach, expect, it, vi } from 'vitest';
import type { ChainClient } from '../../libs/chain-client/chain-client.ts';
import { submit } from './submit.ts';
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

it('a gateway that is down holds it up no longer', async () => {
  vi.useFakeTimers();
  const fail = () => Promise.reject(new Error('502'));
  const outcome = vi.fn();
  void submit({ sendRawTransaction: fail, getTransaction: fail } as unknown as ChainClient, '0x01').then(outcome);

  await vi.advanceTimersByTimeAsync(14 * 60_000);
  expect(outcome).toHaveBeenCalledOnce();
});
