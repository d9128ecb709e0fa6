import { describe, expect, it, vi } from 'vitest';
import { startWorld } from '../../../../../test/world.ts';
import { UnreachableError } from '../../../libs/unreachable-error.ts';
import { Zerlin } from '../../../zerlin/zerlin.ts';

const { sandbox, builder, faucet } = await startWorld();

describe('The faucet', () => {
  it('gives tokens on a test network, and tells when it can’t', async () => {
    const { requestZelk, balanceOfZelkReadable } = builder.fromRandomMnemonic().methods;

    await requestZelk();
    expect(await balanceOfZelkReadable()).toBe('100');

    faucet.fail('*', 500);
    await expect(requestZelk()).rejects.toThrow(/^An error occured when requesting Zelk\. /);
  });

  it('gives the reason in the same words for each kind of error', async () => {
    const { faucet, http } = builder.fromRandomMnemonic()['services'];
    vi.spyOn(http, 'fetch').mockRejectedValue(new UnreachableError('The line is dead'));

    const message = 'An error occured when requesting Zelk. Error: The line is dead';
    await expect(faucet.requestZelk()).rejects.toMatchObject({ message });
  });

  it('is not asked on other networks', async () => {
    const wallets = await new Zerlin().init('mumbai', { httpFetch: sandbox.httpFetch });

    await expect(wallets.fromRandomMnemonic().methods.requestZelk()).rejects.toThrow(
      'An error occured when requesting Zelk. Error: You are not on the testnet network',
    );
    expect(faucet.asked()).toEqual([]);
  });
});
