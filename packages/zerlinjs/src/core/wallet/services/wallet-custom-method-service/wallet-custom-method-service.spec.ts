import { describe, expect, it, vi } from 'vitest';
import { startTestChains, walletsOn } from '../../../../../test/chain.ts';

const chain = await (await startTestChains()).of('testnet');
const builder = await walletsOn(chain);
const { maker } = chain.accounts;

describe('A wallet', () => {
  it('buys credits once the store may take its tokens, and says what is missing before', async () => {
    vi.spyOn(console, 'error').mockReturnValue();
    const wallet = builder.fromRandomMnemonic();
    const { approveStore, buyCredits, balanceOfCredit, balanceOfZelk, balanceOfZelkReadable } = wallet.methods;

    await expect(buyCredits('event', 5)).rejects.toMatchObject([{ code: 'approve.store' }, { code: 'credit.zelk' }]);
    await expect(buyCredits('Event' as 'event', 5)).rejects.toThrow('this credit type does not exist !!! Event');

    const tokens = '20000000000000000000001'; // more than 64 bits hold
    await chain.send(maker.privateKey, 'zelk', 'mint', [wallet.address, tokens]);
    expect(await balanceOfZelk()).toBe(tokens);
    expect(await balanceOfZelkReadable()).toBe('20000');

    await approveStore();
    await buyCredits('event', 5);
    expect(await balanceOfCredit('event')).toBe('5');
    expect(await balanceOfCredit('certificate')).toBe('0');
  });

  it('has no method that host apps don’t know', () => {
    const names = Object.keys(builder.readOnlyWallet().methods);
    expect([names.length, names.at(-1)]).toEqual([71, 'fetchGasPrice']);
  });

  it('offers its operations by theme, with named parameters', async () => {
    const notice = vi.spyOn(console, 'info').mockReturnValue();
    const wallet = builder.fromRandomMnemonic();
    const { poa, credit } = wallet.zerlinMethods;

    expect(notice).toHaveBeenCalledOnce();
    expect(await poa.balance({ address: maker.address })).toBe(await wallet.methods.balanceOfPoa(maker.address));
    expect(await credit.balance({ creditType: 'update' })).toBe('0');
    expect(credit.types()).toEqual(['certificate', 'message', 'event', 'update']);
  });
});
