import { startChains, type NetworkChain } from '@zerlin/sandbox/chain';
import { startServer, type Server } from '@zerlin/sandbox/server';
import { encodeAbiParameters, toFunctionSelector, toHex } from 'viem';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { executeStrategies } from './execute-strategies.ts';

// Whoever owns a room writes its rules. A broken one admits nobody, and ends.

const caller = `0x${'a'.repeat(40)}`;
let server: Server;
let chains: ReturnType<typeof startChains>;
let chain: NetworkChain;
let contract: string;

beforeAll(async () => {
  server = await startServer();
  chains = startChains(server);
  chain = await chains.of('polygon');
  contract = chain.addresses.smartAsset;
});
afterAll(async () => {
  await chains.stop();
  await server.stop();
});
beforeEach(() => void vi.spyOn(console, 'error').mockReturnValue());
afterEach(async () => {
  vi.useRealTimers();
  await chain.calm();
});

const ask = (name: string, params: unknown) =>
  executeStrategies([[{ name, params: params as Record<string, unknown>, addresses: [caller] }]]);

/** What the check fails with. Some throw a text, some an error. */
const failureOf = (name: string, params: unknown): Promise<string> =>
  ask(name, params).then(({ isAuthorized }) => `ended with ${isAuthorized}`, String);

const tokenChecks = ['erc-20-balance-of', 'erc-721-balance-of', 'erc-721-balance-of-issued-by'];
const token = () => ({ address: contract, chainId: chain.nodeUrl });

it.each([undefined, null, '', ' ', [], false, '-1', '0.5', -1, 'all'])('%j is no minimum', async (minBalance) => {
  for (const name of tokenChecks) {
    expect(await failureOf(name, { tokens: [token()], issuer: caller, minBalance }), name).toContain('no whole number');
  }
});

it.each([
  ['nothing', () => undefined, 'tokens has to be an array'],
  ['a text', () => 'all', 'tokens has to be an array'],
  ['nothing on the list', () => [null], 'address of token is required'],
  ['a token without address', () => [{ chainId: '137' }], 'address of token is required'],
  ['a token without chain', () => [{ address: contract }], 'chainId of token is required'],
  ['a chain that is no text', () => [{ ...token(), chainId: 137 }], 'chainId should be a string'],
  ['an address that is none', () => [{ ...token(), address: '../contract' }], 'is invalid'],
  ['an address without contract', () => [{ ...token(), address: caller }], 'Cannot decode zero data'],
])('%s names no tokens', async (_, tokens, failure) => {
  for (const name of tokenChecks) {
    expect(await failureOf(name, { tokens: tokens(), issuer: caller, minBalance: '0' }), name).toContain(failure);
  }
});

it.each([
  ['erc-20-balance-of', () => ({ tokens: [], minBalance: 0 }), 'tokens must name a token'],
  ['erc-721-balance-of-issued-by', () => ({ tokens: [token()], minBalance: 0 }), 'issuer is required'],
  [
    'erc-721-balance-of-issued-by',
    () => ({ tokens: [token()], minBalance: 0, issuer: [caller] }),
    'issuer is required',
  ],
  ['is-exact-address', () => undefined, 'addresses has to be an array'],
  ['is-exact-address', () => ({ addresses: `${caller}, and friends` }), 'addresses has to be an array'],
  ['is-exact-address', () => ({ addresses: [null] }), 'TypeError'],
  ['erc-721-owner-of', () => undefined, 'erc20 address is required'],
  ['erc-721-owner-of', token, 'tokenId is required'],
  ['room-owner', () => undefined, 'chainId must be defined'],
  ['room-owner', () => ({ chainId: '99' }), 'this chainId does not have a mivex nft contract'],
])('%s fails if it does not say what it needs', async (name, params, failure) => {
  expect(await failureOf(name, params())).toContain(failure);
});

it('What a token is called ends after some hundred letters', async () => {
  const endless = 'A'.repeat(1_000_000);
  chain.front.fail('eth_call', () => encodeAbiParameters([{ type: 'string' }], [endless]));
  const byContract = { tokens: [token()], issuer: caller, minBalance: '0' };
  const own = { name: endless, symbol: endless };

  for (const params of [byContract, { ...byContract, ...own }]) {
    for (const name of tokenChecks) {
      const { message, enrichedInformations } = (await ask(name, params)).strategies[0]![0]!;
      expect([enrichedInformations!.name, enrichedInformations!.symbol], name).toEqual([
        expect.stringMatching(/^A{100,999}$/),
        expect.stringMatching(/^A{100,999}$/),
      ]);
      expect(message!.length, name).toBeLessThan(2000);
    }
  }
});

it.each([[], [7], {}, true, 'first', '-7'])('%j is the id of no NFT', async (tokenId) => {
  expect(await failureOf('erc-721-owner-of', { ...token(), tokenId })).toBe('ended with false');
});

it.each([caller, '../contract'])('Nobody owns an NFT of %s, where there is no contract', async (address) => {
  expect(await failureOf('erc-721-owner-of', { ...token(), address, tokenId: '7' })).toBe('ended with false');
});

it('Nobody owns an NFT whose owner is the zero address', async () => {
  chain.front.fail('eth_call', () => toHex(0, { size: 32 }));
  const strategy = { name: 'erc-721-owner-of', params: { address: contract, chainId: chain.nodeUrl, tokenId: '7' } };
  const answer = await executeStrategies([[{ ...strategy, addresses: [`0x${'0'.repeat(40)}`] }]]);
  expect(answer.isAuthorized).toBe(false);
});

it('A contract that claims more certificates than there are atoms is not asked for each', async () => {
  chain.front.fail('eth_call', () => toHex(2n ** 255n, { size: 32 }));
  const params = { tokens: [token()], issuer: caller, minBalance: '1', name: 'Atoms', symbol: 'ATOM' };
  expect(await failureOf('erc-721-balance-of-issued-by', params)).toContain('too long to read');
  expect(chain.front.asked('eth_call')).toHaveLength(1);
});

/** Counts the reads of the node, and the most of them that were under way at once. */
function countReads(answer: (data: string) => bigint | number | string = () => 0) {
  const reads = { all: 0, most: 0 };
  chain.front.fail('eth_call', ({ body }) => {
    const [{ data }] = (body as { params: [{ data: string }] }).params;
    return toHex(BigInt(answer(data)), { size: 32 });
  });
  const send = fetch;
  let atOnce = 0;
  const counted = vi.spyOn(globalThis, 'fetch').mockImplementation(async (...request) => {
    reads.all++;
    reads.most = Math.max(reads.most, ++atOnce);
    return send(...request).finally(() => atOnce--);
  });
  onTestFinished(() => counted.mockRestore());
  return reads;
}

const thousandChecks = () =>
  Array.from({ length: 1000 }, (_, tokenId) => ({
    name: 'erc-721-owner-of',
    params: { ...token(), tokenId },
    addresses: [caller],
  }));

it('A thousand checks run a few at a time', async () => {
  const reads = countReads();
  const checks = thousandChecks();
  const { isAuthorized, strategies } = await executeStrategies([...checks.map((check) => [check]), checks]);
  expect([isAuthorized, strategies.length, strategies.at(-1)!.length]).toEqual([false, 1001, 1000]);
  expect(strategies[7]![0]!.message).toBe('You are not the owner of 7');
  expect(reads.most).toBeLessThanOrEqual(10);
});

it('A thousand slow checks take no longer than one may', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const reads = countReads(() => {
    vi.advanceTimersByTime(5000);
    return 0;
  });

  await expect(executeStrategies([thousandChecks()])).rejects.toThrow('takes too long');

  expect(reads.all).toBeLessThan(50);
});

describe('Among three hundred ids that somebody has reserved in the caller’s name', () => {
  const issuer = `0x${'b'.repeat(40)}`;
  const askFor = async (minBalance: number, certificates: number[]) => {
    const reads = countReads((data) => {
      if (data.startsWith(toFunctionSelector('balanceOf(address)'))) return 300;
      const last = Number(`0x${data.slice(-64)}`); // the index, or the id, which is the same here
      if (data.startsWith(toFunctionSelector('tokenOfOwnerByIndex(address,uint256)'))) return last;
      return certificates.includes(last) ? issuer : 0;
    });
    const params = { tokens: [token()], issuer, minBalance, name: 'Certificate', symbol: 'CERT' };
    const { isAuthorized, strategies } = await ask('erc-721-balance-of-issued-by', params);
    return { isAuthorized, message: strategies[0]![0]!.message, reads: reads.all };
  };

  it.each([0, 299])('a certificate at position %i is soon found', async (position) => {
    const { reads, ...verdict } = await askFor(1, [position]);
    expect(verdict).toEqual({ isAuthorized: true, message: 'You have at least 1 CERT. You need 1 CERT' });
    expect(reads).toBeLessThan(300); // all take 601, and on a busy machine answers arrive late
  });

  it('all are looked at before the caller is refused', async () => {
    expect(await askFor(3, [20, 150])).toEqual({
      isAuthorized: false,
      message: 'You have 2 CERT. You need 3 CERT',
      reads: 601,
    });
  });
});

it('A thousand tokens are read a few at a time', async () => {
  const reads = countReads();
  const tokens = Array.from({ length: 1000 }, token);
  const { isAuthorized } = await ask('erc-721-balance-of', { tokens, minBalance: '1', name: 'A', symbol: 'A' });
  expect(isAuthorized).toBe(false);
  expect(reads.most).toBeLessThan(20);
});

it.each([...tokenChecks, 'erc-721-owner-of'])('%s ends though the node never answers', async (name) => {
  chain.front.fail('*', 'silent');
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const params = { tokens: [token()], issuer: caller, minBalance: '0', ...token(), tokenId: '7' };
  const failure = failureOf(name, params);
  await expect.poll(() => chain.front.asked('eth_call').length).toBeGreaterThan(0);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await failure).not.toBe('ended with true');
});
