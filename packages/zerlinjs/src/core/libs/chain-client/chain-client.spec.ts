import type { Fault } from '@zerlin/sandbox/server';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { startTestChains, walletsOn } from '../../../../test/chain.ts';
import { pause } from '../promise/pause.ts';

vi.mock(import('../promise/pause.ts'), () => ({ pause: vi.fn(async () => undefined) }));

const chain = await (await startTestChains()).of('zerlintestnet');
const builder = await walletsOn(chain);
const { web3, contracts } = builder.readOnlyWallet();

const pauses = () => vi.mocked(pause).mock.calls.map(([milliseconds]) => milliseconds);
const rpcError = (message: string, code: number): Fault => Object.assign(new Error(message), { code });

beforeEach(() => void (chain.fundingTime = 0));
afterEach(async () => {
  vi.clearAllMocks();
  await chain.calm();
});

describe.each<[string, Fault]>([
  ['the status 429', 429],
  ['an error', rpcError('limit exceeded', -32005)],
])('A node that answers too many requests with %s', (_, refusal) => {
  it('is asked again, also to take a transaction, which is the same each time', async () => {
    const { address, contracts } = builder.fromRandomMnemonic();
    const { allowance, approve } = contracts.zelkContract.methods;
    const methods = ['eth_getTransactionCount', 'eth_sendRawTransaction', 'eth_getTransactionReceipt', 'eth_call'];
    for (const method of methods) chain.front.fail(method, refusal, 2);

    await approve(address, '7').send();

    expect(await allowance(address, address).call()).toBe('7');
    const sent = chain.front
      .asked('eth_sendRawTransaction')
      .map(({ body }) => (body as { params: string[] }).params[0]);
    expect(sent).toEqual(Array(3).fill(sent[0]));
  });

  it('is left alone after some seconds, in which each request comes back at moments of its own', async () => {
    chain.front.fail('*', refusal);

    await expect(web3.getChainId()).rejects.toThrow();
    const first = pauses();
    await expect(web3.getChainId()).rejects.toThrow();
    const second = pauses().slice(first.length);

    expect(chain.front.asked()).toHaveLength(10);
    expect(first).toEqual(first.toSorted((a, b) => a - b));
    expect(first.reduce((sum, each) => sum + each)).toBeLessThan(15_000);
    expect(second).not.toEqual(first);
  });
});

const search = () => contracts.zelkContract.getPastEvents('Transfer');
const creditsUsedUp = { error: { code: -32005, message: 'daily request count exceeded' } };

it.each<[string, Fault, ask: () => Promise<unknown>]>([
  ['a search has found too much', rpcError('query returned more than 10000 results', -32005), search],
  ['the credits of the day are used up', () => Response.json(creditsUsedUp, { status: 402 }), web3.getChainId],
  ['the node is down', 503, web3.getChainId],
])('Nothing is asked again if %s', async (_, refusal, ask) => {
  chain.front.fail('*', refusal, 1);

  await expect(ask()).rejects.toThrow();

  expect(chain.front.asked()).toHaveLength(1);
});
