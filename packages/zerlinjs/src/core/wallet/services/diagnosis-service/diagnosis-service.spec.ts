/*
 * Runs the diagnosis against a started test chain, first with hand-made checks and errors, then
 * with the default checks that read the wallet's allowance and balances. The wallet under test
 * belongs to the brand: it approves the store and receives one zelk before the tests, so that the
 * default checks hold for it.
 */
import { describe, expect, it } from 'vitest';
import { startWorld } from '../../../../../test/world.ts';

const { brand, builder, chain } = await startWorld();
const { diagnosis, approveStore } = builder.fromPrivateKey(brand.account.privateKey).methods;
await approveStore();
await chain.send(chain.accounts.maker.privateKey, 'zelk', 'mint', [brand.account.address, 1]);
const wrong = { isTrue: false, code: 'credit.event', message: 'event credit should be higher than 0' };
const right = { ...wrong, isTrue: true };
const unknown = { isTrue: false, message: 'An unknown error occured. Please try again later', code: 'error.unknown' };

describe('A failed transaction', () => {
  it.each([
    [{ error: { message: 'AlreadyKnown, OldNonce' } }, 'transaction.alreadyKnown'],
    [{ message: 'FeeTooLowToCompete' }, 'transaction.tooLowToCompete'],
    [new Error('rpc: OldNonce'), 'transaction.nonceTooLow'],
  ])('is explained by the node: %o', async (error, code) => {
    // Rejected before the call. The node error answers first, so `diagnosis` doesn't await this
    // promise, and without a handler its rejection would fail the test run as unhandled.
    const late = Promise.reject(new Error('nobody asks any more'));

    expect(await diagnosis([wrong, late], error)).toMatchObject([{ isTrue: true, code, rawValue: error }]);
  });

  it.each([
    ['conditions that don’t hold', [right, wrong, Promise.resolve(wrong)], 'AlreadyKnown', [wrong, wrong]],
    ['nothing', [right], undefined, [unknown]],
    ['its text', [right], 'OldNonce', [{ ...unknown, rawValue: 'OldNonce' }]],
    ['its record', [], { message: 'oldnonce' }, [{ ...unknown, rawValue: '{"message":"oldnonce"}' }]],
  ])('is explained by %s', async (_, checks, error, expected) => {
    expect(await diagnosis(checks, error)).toEqual(expected);
  });

  it('is explained by the default checks when the caller passes none', async () => {
    const { methods } = builder.fromRandomMnemonic();

    const codes = (await methods.diagnosis()).map(({ code }) => code);

    expect(codes).toEqual(['approve.store', 'credit.zelk', 'credit.POA', 'credit.event', 'credit.certificate']);
    // The brand's wallet meets all five conditions, which leaves only the unknown record, without
    // a `rawValue` as no error was given.
    expect(await diagnosis()).toEqual([unknown]);
  });

  it('stays unexplained when a condition can’t be read', async () => {
    // A check that rejects is not an unmet condition: the caller gets the read error itself, not a
    // list of records.
    chain.front.fail('eth_getBalance', new Error('The node is out of order'));

    await expect(diagnosis()).rejects.toThrow('The node is out of order');
  });
});
