import { startSandbox, type Sandbox } from '@zerlin/sandbox';
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { address, otherAddress } from '../../../../../test/wallets';
import { estimateGas, hasUsablePrice, readTransaction, writeTransaction } from './dapp-transaction';

const to = otherAddress;
const max = `0x${'f'.repeat(64)}`;
const accessList = [{ address: to.toLowerCase(), storageKeys: [max] }];

const silence = (_: unknown, { signal }: RequestInit) =>
  new Promise((_resolve, reject) => signal!.addEventListener('abort', () => reject(signal!.reason as Error)));

describe('A dApp’s transaction', () => {
  it.each([
    ['hex amounts', { to, value: '0xa', gas: '0x5208', nonce: '0x0' }, { to, value: 10n, gas: 21000n, nonce: 0 }],
    ['decimal amounts', { to, value: '10', gasLimit: 21000 }, { to, value: 10n, gas: 21000n }],
    ['the largest amount', { to, value: max }, { to, value: 2n ** 256n - 1n }],
    ['empty text', { to, data: '', value: '0x', gas: null, gasPrice: '' }, { to, value: 0n }],
    ['a limit of no gas', { to, gas: '0x0' }, { to, value: 0n }],
    ['input for data', { to, data: '0x', input: '0xab' }, { to, data: '0xab', value: 0n }],
    ['an empty access list', { to, type: '0x1', accessList: [] }, { to, value: 0n }],
    [
      'addresses in other letters',
      { from: address.replace('A', 'a'), to: to.toLowerCase() },
      { from: address, to, value: 0n },
    ],
    ['no receiver', { to: null, data: '0x60' }, { data: '0x60', value: 0n }],
    ['a price', { to, gasPrice: '0x7' }, { to, value: 0n, gasPrice: 7n }],
    [
      'a highest price',
      { to, type: '0x2', maxFeePerGas: '0x7', maxPriorityFeePerGas: '0x1' },
      { to, value: 0n, maxFeePerGas: 7n, maxPriorityFeePerGas: 1n },
    ],
    ['a tip alone', { to, maxPriorityFeePerGas: '0x1' }, { to, value: 0n }],
    ['its chain', { to, chainId: '0x89' }, { to, value: 0n }],
    ['an access list', { to, type: '0x1', accessList }, { to, value: 0n, accessList }],
  ])('is read with %s', (_, given, read) => {
    expect(readTransaction(given, 137)).toEqual({ ...read, chainId: 137 });
  });

  it.each([
    ['nothing', undefined],
    ['a list', [{ to }]],
    ['neither receiver nor data', { value: '0x1' }],
    ['another chain', { to, chainId: 1 }],
    ['a blob', { to, type: '0x3' }],
    ['an unknown type', { to, type: '0x7f' }],
    ['an authorization', { to, authorizationList: [{}] }],
    ['a text for an access list', { to, accessList: 'all' }],
    ['an access list of addresses', { to, accessList: [to] }],
    ['a name in its access list', { to, accessList: [{ address: 'shop.eth', storageKeys: [] }] }],
    ['an access list without keys', { to, accessList: [{ address: to }] }],
    ['a short key in its access list', { to, accessList: [{ address: to, storageKeys: ['0x01'] }] }],
    ['a negative amount', { to, value: -1 }],
    ['a negative text', { to, value: '-0x1' }],
    ['a fraction', { to, value: 0.5 }],
    ['an amount beyond the largest', { to, value: `${max}0` }],
    ['an amount in words', { to, value: 'all' }],
    ['a record for an amount', { to, value: { hex: '0x1' } }],
    ['a short address', { to: to.slice(0, -1) }],
    ['a wrong checksum', { to: to.replace('d', 'D') }],
    ['a name', { to: 'shop.eth' }],
    ['half a byte', { to, data: '0xabc' }],
    ['data in words', { to, data: 'Hello' }],
    ['two data', { to, data: '0xab', input: '0xcd' }],
    ['two prices', { to, gasPrice: 1, maxFeePerGas: 1 }],
  ])('is refused with %s', (_, given) => {
    expect(() => readTransaction(given, 137)).toThrow(/transaction/i);
  });

  it('is written as nodes read it', () => {
    const read = readTransaction({ to, value: 10, nonce: 0, accessList }, 137);
    expect(writeTransaction(read)).toEqual({ to, value: '0xa', nonce: '0x0', chainId: '0x89', accessList });
  });
});

describe('The estimate of a transaction’s gas', () => {
  let sandbox: Sandbox;
  beforeAll(async () => {
    sandbox = await startSandbox();
  });
  afterAll(() => sandbox.stop());
  beforeEach(() => {
    vi.stubGlobal('fetch', sandbox.fetch);
    return () => vi.useRealTimers();
  });

  it('comes from the chain’s node', async () => {
    const from = (await sandbox.chain('testnet')).accounts.maker.address;
    expect(await estimateGas(77, readTransaction({ from, to, value: 1 }))).toBe(21000n);
    const withList = readTransaction({ from, to, accessList });
    expect(await estimateGas(77, withList)).toBe(((21000n + 2400n + 1900n) * 3n) / 2n);
    await expect(estimateGas(5, readTransaction({ from, to }))).rejects.toThrow('no node of chain 5');
  });

  it('leaves half as much again for what others do meanwhile', async () => {
    vi.stubGlobal('fetch', async () => Response.json({ result: '0x186a1' }));
    expect(await estimateGas(77, readTransaction({ to, data: '0x01' }))).toBe(150_001n);
  });

  it.each([
    ['is asked again, until an earlier transaction is in a block', 10_000, 21000n],
    ['is not asked for ever', Infinity, new Error('execution reverted')],
  ])('a node that refuses it %s', async (_, refusesFor, outcome) => {
    vi.useFakeTimers();
    const end = Date.now() + refusesFor;
    const reply = () => (Date.now() < end ? { error: { message: 'execution reverted' } } : { result: '0x5208' });
    vi.stubGlobal('fetch', async () => Response.json(reply()));
    const estimate = estimateGas(77, readTransaction({ to })).catch((error: unknown) => error);
    await vi.advanceTimersByTimeAsync(17_000);
    expect(await estimate).toEqual(outcome);
  });

  it('fails when the node is silent', async () => {
    vi.useFakeTimers();
    vi.stubGlobal('fetch', silence);
    const estimate = expect(estimateGas(77, readTransaction({ to }))).rejects.toThrow();
    await vi.advanceTimersByTimeAsync(21_000);
    await estimate;
  });
});

it('A dApp’s price is usable if the node does not soon tell the base fee', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('fetch', silence);
  const isUsable = hasUsablePrice(137, readTransaction({ to, gasPrice: 1 }));
  await vi.advanceTimersByTimeAsync(3_000);
  vi.useRealTimers();
  expect(await isUsable).toBe(true);
});
