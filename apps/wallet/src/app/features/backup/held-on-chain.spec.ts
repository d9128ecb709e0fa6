import { TestBed } from '@angular/core/testing';
import type { Network } from '@zerlin/deployment';
import { startSandbox, type Sandbox } from '@zerlin/sandbox';
import type { ZerlinWalletBuilder } from '@zerlin/zerlinjs';
import { parseEther, toHex, type Address } from 'viem';
import { generatePrivateKey, privateKeyToAddress } from 'viem/accounts';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { provideZerlin } from '../../../../test/zerlin';
import { initPlainSdk } from '../../core/account/plain-sdk';
import { LastCollection } from '../certificates/owned/last-collection';
import { HeldOnChain } from './held-on-chain';

const builders = new Map<Network, Promise<ZerlinWalletBuilder>>();
const openReader = async (network: Network) => {
  if (!builders.has(network)) builders.set(network, initPlainSdk(network));
  return (await builders.get(network)!).readOnlyWallet();
};

describe('What the chains say that a wallet holds', () => {
  let sandbox: Sandbox;
  let owner: Address;
  let lastId = 8000;
  const readLast = vi.fn();
  const read = (patience = 20_000) => TestBed.inject(HeldOnChain).by(owner, ['mainnet'], patience);

  /** Reserves ids in the owner's name, as any stranger can. */
  const reserve = async (count: number): Promise<void> => {
    const { account } = await sandbox.brand('norelle', 'unapproved');
    const ids = Array.from({ length: count }, () => ++lastId);
    const chain = await sandbox.chain('norelle');
    await chain.sendAll(account.privateKey, ids.map((id) => ['store', 'reserveToken', id, owner])); // prettier-ignore
  };
  const mint = async (): Promise<string> => {
    const { id } = await (await sandbox.brand('norelle')).mint({ id: ++lastId, owner });
    return `norelle/${id}`;
  };
  const give = async (chain: 'ethereum' | 'polygon' | 'mainnet', coins: string): Promise<void> =>
    void (await (await sandbox.chain(chain)).answer('anvil_setBalance', [owner, toHex(parseEther(coins))]));

  beforeAll(async () => {
    sandbox = await startSandbox();
    vi.stubGlobal('fetch', sandbox.fetch);
  });
  afterAll(() => sandbox.stop());

  beforeEach(() => {
    owner = privateKeyToAddress(generatePrivateKey());
    readLast.mockReset();
    TestBed.configureTestingModule({
      providers: [provideZerlin({ openReader }), { provide: LastCollection, useValue: { read: readLast } }],
    });
  });
  afterEach(() => sandbox.calm());

  it('is a product, also behind more reserved ids than are looked up at once', async () => {
    await reserve(601);
    expect(await read()).toEqual([]);
    const id = await mint();
    expect(await read()).toEqual([id]);
  }, 90_000);

  it('takes three requests to a network, however many ids follow', async () => {
    const id = await mint();
    await reserve(200);
    const { front } = await sandbox.chain('norelle');
    await read();
    const before = front.asked('eth_call').length;
    expect(await read()).toEqual([id]);
    expect(front.asked('eth_call').length - before).toBe(3);
  });

  it('is money, if it is more than what pays for gas, and not on the maker’s own chain', async () => {
    await give('mainnet', '5000');
    await give('polygon', '1');
    await give('ethereum', '0.002');
    expect(await read()).toEqual([]);
    await give('polygon', '5000');
    await give('ethereum', '0.1');
    expect(await read()).toEqual(['money/1', 'money/137']);
  });

  it.each([
    ['nothing', undefined, []],
    ['products', {}, ['unrefuted']],
  ])('is doubtful while a node is silent if the phone knew of %s', async (_what, last, expected) => {
    readLast.mockResolvedValue(last);
    expect(await read()).toEqual([]);
    (await sandbox.chain('norelle')).front.fail('*', 'silent');
    expect(await read(1000)).toEqual(expected);
  });

  it('is doubtful if a node falls silent after it has told how many ids there are', async () => {
    await reserve(1);
    const chain = await sandbox.chain('norelle');
    let isSilent = false;
    chain.front.fail('eth_call', ({ body }) => {
      if (isSilent) return new Promise(() => undefined);
      isSilent = true;
      return chain.answer('eth_call', (body as { params: unknown[] }).params);
    });
    expect(await read(1000)).toEqual(['unrefuted']);
  });
});
