import { startSandbox, type Sandbox } from '@zerlin/sandbox';
import type { Fault } from '@zerlin/sandbox/server';
import { toFunctionSelector, toHex } from 'viem';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { ErrorCode, type Strategy, type StrategyReturn } from '../models/index.ts';
import { executeStrategies } from './execute-strategies.ts';

const { SUCCESS, NOTENOUGH, NOTOWNER } = ErrorCode;
const address = (digit: string): `0x${string}` => `0x${digit.repeat(40)}`;
const [anna, ben, stranger] = [address('a'), address('b'), address('c')];
const upperCase = (text: string): string => `0x${text.slice(2).toUpperCase()}`;
/** In the smallest unit of a token with 18 decimals. */
const tenths = (count: number): string => (BigInt(count) * 10n ** 17n).toString();

let sandbox: Sandbox;
// Contracts, and the two brands that issue certificates. The coins and letters have one address on both chains.
let coins: string;
let letters: string;
let certificates: string;
let brand: string;
let room: string;

beforeAll(async () => {
  sandbox = await startSandbox();
  const anyKey = toHex('anybody', { size: 32 });
  const [polygon, mumbai] = [await sandbox.chain('polygon'), await sandbox.chain('mumbai')];
  for (const chain of [polygon, mumbai]) {
    const coin = await chain.deployed('PlainErc20', 'Alphabet', 'ABC', 18);
    const letter = await chain.deployed('PlainErc721', 'Letters', 'XYZ');
    const isPolygon = chain === polygon;
    // Anna's 0.6 coins and 2 letters are on one chain, Ben's 0.5 coins and Anna's third letter on the other.
    await chain.send(anyKey, coin, 'mint', isPolygon ? [anna, tenths(6)] : [ben, tenths(5)]);
    for (const id of isPolygon ? [0, 1] : [2]) await chain.send(anyKey, letter, 'mint', [anna, id, '']);
    [coins, letters] = [coin.address, letter.address];
  }
  for (const kind of ['approved', 'approved', 'unapproved', 'unapproved'] as const) {
    await (await sandbox.brand('polygon', kind)).mint({ owner: anna });
  }
  await polygon.send(anyKey, 'store', 'reserveToken', [7001, anna]); // anybody can do that
  brand = (await sandbox.brand('polygon')).account.address;
  certificates = polygon.addresses.smartAsset;
  room = await sandbox.services.roomDescriptions.open('polygon', anna, {});
});
afterAll(() => sandbox.stop());

beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue();
  vi.stubGlobal('fetch', sandbox.fetch);
});
afterEach(async () => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  await sandbox.calm();
});

async function check(strategy: Strategy, tokenId?: string): Promise<StrategyReturn> {
  const { strategies } = await executeStrategies([[strategy]], tokenId);
  return strategies[0]![0]!;
}

const onBoth = (contract: string) => [
  { address: contract, chainId: '80001' },
  { address: contract, chainId: '137' },
];

describe('The balance of a token', () => {
  it.each([
    {
      who: 'two addresses that hold enough together, on two chains',
      addresses: [anna, ben],
      minBalance: tenths(10),
      expected: { isAuthorized: true, code: SUCCESS, message: 'You have 1.1 ABC. You need 1 ABC' },
    },
    {
      who: 'one that holds too little',
      addresses: [anna],
      minBalance: tenths(10),
      expected: { isAuthorized: false, code: NOTENOUGH, message: 'You have 0.6 ABC. You need 1 ABC' },
    },
    {
      who: 'nobody, where nothing is needed',
      addresses: [],
      minBalance: '0',
      expected: { isAuthorized: true, code: SUCCESS, message: 'You have 0 ABC. You need 0 ABC' },
    },
  ])('is asked of $who', async ({ addresses, minBalance, expected }) => {
    const params = { tokens: onBoth(coins), minBalance };
    expect(await check({ name: 'erc-20-balance-of', params, addresses })).toMatchObject(expected);
  });

  it('is told in detail, with the logo of the token on the chain that has one', async () => {
    const params = { tokens: onBoth(coins), minBalance: tenths(15) };
    const { details, enrichedInformations } = await check({
      name: 'erc-20-balance-of',
      addresses: [anna, ben],
      params,
      acquireURLs: ['https://shop.example'],
    });

    expect(details).toEqual({
      decimals: '18',
      sumWithDecimals: tenths(11),
      sum: '1.1',
      balances: [
        { chainId: '80001', address: anna, balanceOf: '0' },
        { chainId: '80001', address: ben, balanceOf: tenths(5) },
        { chainId: '137', address: anna, balanceOf: tenths(6) },
        { chainId: '137', address: ben, balanceOf: '0' },
      ],
      minBalance: '1.5',
      minBalanceWithDecimals: '1.5',
    });
    expect(enrichedInformations).toEqual({
      logo: expect.stringMatching(new RegExp(`/zapper-fi-assets/tokens/polygon/${coins.toLowerCase()}.png$`)),
      symbol: 'ABC',
      name: 'Alphabet',
      acquireURLs: ['https://shop.example'],
    });
  });

  it('has the default icon where the check is named by its key', async () => {
    const params = { tokens: onBoth(coins), minBalance: '1' };
    const { enrichedInformations } = await check({ name: 'erc20BalanceOf', addresses: [], params });
    expect(enrichedInformations?.logo).toMatch(/\/assets\/default-icon.png$/);
  });

  it('is shown with the description’s symbol if the contract gives none, but never as the contract’s', async () => {
    const chain = await sandbox.chain('polygon');
    chain.front.fail('eth_call', ({ body }) => {
      const { method, params } = body as { method: string; params: [{ data: string }] };
      if (params[0].data === toFunctionSelector('symbol()')) throw new Error('This node is busy');
      return chain.answer(method, params);
    });
    const token = { chainId: '137', address: coins, default: { symbol: 'OWN' } };
    const params = { tokens: [token], minBalance: tenths(2) };

    const { message, enrichedInformations } = await check({ name: 'erc-20-balance-of', addresses: [anna], params });

    expect(message).toBe('You have 0.6 OWN. You need 0.2 OWN');
    expect(enrichedInformations).toMatchObject({ symbol: undefined, name: 'Alphabet' });
  });
});

describe('The number of NFTs', () => {
  it.each([
    { minBalance: '3', isAuthorized: true, code: SUCCESS },
    { minBalance: 5, isAuthorized: false, code: NOTENOUGH },
  ])('is 3 on two chains, of $minBalance', async ({ minBalance, isAuthorized, code }) => {
    const params = { tokens: onBoth(letters), minBalance };
    expect(await check({ name: 'erc-721-balance-of', addresses: [anna], params, logo: 'logo.png' })).toMatchObject({
      isAuthorized,
      code,
      message: `You have 3 XYZ. You need ${minBalance} XYZ`,
      details: { sum: '3', balances: [{ balanceOf: '1' }, { balanceOf: '2' }], minBalance: String(minBalance) },
      enrichedInformations: { symbol: 'XYZ', name: 'Letters', logo: 'logo.png' },
    });
  });

  it.each([
    { minBalance: '2', isAuthorized: true, code: SUCCESS },
    { minBalance: '3', isAuthorized: false, code: NOTENOUGH },
  ])('of one issuer is 2 of 4, where $minBalance are needed', async ({ minBalance, isAuthorized, code }) => {
    const tokens = [{ address: certificates, chainId: '137' }];
    const params = { tokens, minBalance, issuer: upperCase(brand) };
    expect(await check({ name: 'erc-721-balance-of-issued-by', addresses: [anna, ben], params })).toMatchObject({
      isAuthorized,
      code,
      message: `You have 2 CERT. You need ${minBalance} CERT`,
      details: { sum: '2', balances: [[{ balanceOf: '2' }, { balanceOf: '0' }]] },
    });
  });
});

it.each([
  ['erc-20-balance-of', ['address', 'balanceOf', 'chainId']],
  ['erc-721-balance-of', ['address', 'balanceOf', 'chainId']],
  ['erc-721-balance-of-issued-by', ['chainId', 'address', 'balanceOf']],
])('Each balance of %s has the members %j in this order', async (name, members) => {
  const params = { tokens: [{ address: letters, chainId: '137' }], minBalance: '0', issuer: brand };
  const { balances } = (await check({ name, addresses: [anna], params })).details as { balances: object[] };
  expect(Object.keys(balances.flat()[0]!)).toEqual(members);
});

describe('The owner', () => {
  it.each([
    { who: 'Anna', addresses: [upperCase(anna), stranger], tokenId: '0', isAuthorized: true },
    { who: 'a stranger', addresses: [stranger, anna], tokenId: '0', isAuthorized: false },
    { who: 'Anna, for a token that was not minted', addresses: [anna], tokenId: '99', isAuthorized: false },
    { who: 'Anna, for a token on another chain', addresses: [anna], tokenId: '2', isAuthorized: false },
    { who: 'Anna, for that chain', addresses: [anna], tokenId: '2', chainId: '80001', isAuthorized: true },
    { who: 'nobody', addresses: [], tokenId: '0', isAuthorized: false },
  ])('of an NFT: $who', async ({ addresses, tokenId, chainId, isAuthorized }) => {
    const params = { address: letters, tokenId, chainId };
    const { details, enrichedInformations, ...verdict } = await check({ name: 'erc-721-owner-of', addresses, params });

    expect(verdict).toMatchObject({
      isAuthorized,
      code: isAuthorized ? SUCCESS : NOTOWNER,
      message: `You are ${isAuthorized ? '' : 'not '}the owner of ${tokenId}`,
    });
    expect({ details, enrichedInformations }).toEqual({});
  });

  it('of the room', async () => {
    const ask = async (addresses: string[], tokenId = room) => {
      const { strategy, ...verdict } = await check(
        { name: 'room-owner', params: { chainId: '137' }, addresses },
        tokenId,
      );
      expect(strategy.tokenId).toBe(tokenId);
      return verdict;
    };
    const refusal = { isAuthorized: false, code: NOTOWNER, message: `You are not the owner of Room #${room}` };

    expect(await ask([upperCase(anna)])).toEqual({
      isAuthorized: true,
      code: SUCCESS,
      message: `You are the owner of Room #${room}`,
    });
    expect(await ask([ben, anna])).toEqual(refusal);
    expect(await ask([anna], '99')).toEqual({ ...refusal, message: 'You are not the owner of Room #99' });
    expect(await ask([])).toEqual({ isAuthorized: false });
  });

  it.each<[string, Fault]>([
    ['has a gateway that gives up', 502],
    ['gets too many requests', new Error('limit exceeded')],
    ['answers with a web page', () => new Response('<html></html>')],
  ])('is refused without a word about him while the node %s, which keeps out no guest', async (_, fault) => {
    (await sandbox.chain('polygon')).front.fail('eth_call', fault);
    const checks = [
      { name: 'room-owner', params: { chainId: '137' } },
      { name: 'erc-721-owner-of', params: { address: letters, tokenId: '0' } },
      { name: 'is-exact-address', params: { addresses: [anna] } },
    ];

    const answer = await executeStrategies(
      checks.map((strategy) => [{ ...strategy, addresses: [anna] }]),
      room,
    );

    expect(answer.isAuthorized).toBe(true);
    expect(answer.strategies.flat().map(({ message }) => message)).toEqual([
      undefined,
      undefined,
      'Your wallet is authorized',
    ]);
  });
});

it.each([
  { allowed: [ben, upperCase(anna)], addresses: [stranger, anna], isAuthorized: true },
  { allowed: [ben], addresses: [anna], isAuthorized: false },
  { allowed: [], addresses: [anna], isAuthorized: false },
  { allowed: [anna], addresses: [], isAuthorized: false },
])(
  '$addresses may enter if one is on the list $allowed: $isAuthorized',
  async ({ allowed, addresses, isAuthorized }) => {
    expect(await check({ name: 'is-exact-address', params: { addresses: allowed }, addresses })).toMatchObject({
      isAuthorized,
      code: isAuthorized ? SUCCESS : NOTENOUGH,
      message: `Your wallet is ${isAuthorized ? '' : 'not '}authorized`,
    });
  },
);
