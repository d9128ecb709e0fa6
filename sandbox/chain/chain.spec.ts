/*
 * Tests the sandbox's chains against real anvil nodes: claims with a passphrase, the separate node
 * of Ethereum, the price that Polygon asks for, the faults and delays that a test can switch on,
 * and what is left after a stop. One server and one set of chains serve the whole run, so blocks,
 * balances and nonces carry over from test to test. The tests of stopping start chains of their
 * own instead. Within the block on a network's node, `calm` undoes after each test what that test
 * has switched on.
 */
import { mkdtemp, readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { encodeAbiParameters, hashMessage, keccak256, type Address } from 'viem';
import { privateKeyToAccount } from 'viem/accounts';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { startServer, type Server } from '../server.ts';
import { accountOf } from './accounts.ts';
import { startChains, type Chains, type NetworkChain } from './index.ts';

interface Block {
  /**
   * A hex string, as JSON-RPC sends it; `Number` reads the 0x form directly.
   */
  timestamp: string;
}

const passphrase = accountOf('the right passphrase');
const claimer = accountOf('claimer');

/**
 * Puts a certificate on the chain that the passphrase can claim. Two accounts sign: the maker
 * grants the brand a credit, then the brand stores the certificate.
 */
async function mint(chain: NetworkChain, certificateId: number): Promise<void> {
  const { maker, brand } = chain.accounts;
  // In seconds, as block times are, hence the division of the milliseconds by 1000.
  const nextYear = Math.floor(Date.now() / 1000) + 365 * 24 * 3600;
  await chain.send(maker.privateKey, 'creditHistory', 'addCredits', [brand.address, 0, 1]);
  // The store learns just the address of the passphrase's account. `request` signs with the key
  // that belongs to it.
  const certificate = [certificateId, keccak256('0x01'), '', passphrase.address, nextYear, true, maker.address];
  await chain.send(brand.privateKey, 'store', 'hydrateToken', certificate);
}

/** The arguments of `requestToken`: a claim for `newOwner`, signed with a passphrase's key. */
async function request(key: typeof passphrase, certificateId: number, newOwner: Address) {
  // Both values are padded to 32 bytes, so the hash is taken over 64 bytes. Another id or another
  // owner gives another hash, which ties the signature to this one claim.
  const raw = keccak256(
    encodeAbiParameters([{ type: 'uint256' }, { type: 'address' }], [BigInt(certificateId), newOwner]),
  );
  // With `raw`, the 32 bytes of the hash are signed, not the text of its hex digits. `hashMessage`
  // below must get the same form, or the hash sent would not be the one signed.
  const signature = await privateKeyToAccount(key.privateKey).signMessage({ message: { raw } });
  return [certificateId, hashMessage({ raw }), false, newOwner, signature];
}

let server: Server;
let chains: Chains;
beforeAll(async () => {
  server = await startServer();
  chains = startChains(server);
});
afterAll(async () => {
  await chains.stop();
  await server.stop();
  // Fails if a child process is still there, such as a node that outlived `stop`. It polls because
  // the handle may take a moment to go.
  await vi.waitFor(() => expect(process.getActiveResourcesInfo()).not.toContain('ProcessWrap'));
});

// The two run different versions of the protocol: testnet version 1, polygon version 2.
describe.each(['testnet', 'polygon'] as const)('On %s', (network) => {
  it('the right passphrase claims a certificate, once, and no other does', async () => {
    const chain = await chains.of(network);
    // The claimer sends every one of these transactions; only the signing key, the id and the new
    // owner vary.
    const claim = async (...signed: Parameters<typeof request>) =>
      chain.send(claimer.privateKey, 'store', 'requestToken', await request(...signed));
    await mint(chain, 7);

    await expect(claim(accountOf('a wrong one'), 7, claimer.address)).rejects.toThrow('opens no request');
    // The passphrase is right here, but the new owner named is not the account that sends the
    // transaction.
    await expect(claim(passphrase, 7, passphrase.address)).rejects.toThrow('signed for another request');
    await claim(passphrase, 7, claimer.address);

    expect(await chain.read('smartAsset', 'ownerOf', [7])).toBe(claimer.address);
    // A used passphrase meets the same refusal as a wrong one.
    await expect(claim(passphrase, 7, claimer.address)).rejects.toThrow('opens no request');
    // Exactly two transfers: the mint to the brand and the one good claim. The refused claims must
    // leave none, and no other test may transfer a certificate on these two networks before this
    // one.
    expect((await chain.logs('smartAsset', 'Transfer')).map(({ args }) => args['_to'])).toEqual([
      chain.accounts.brand.address,
      claimer.address,
    ]);
  });
});

describe('The node of Ethereum', () => {
  it('has contracts, balances and receipts of its own', async () => {
    const chain = await chains.of('ethereum');
    expect(await chain.answer('eth_chainId', [])).toBe('0x1');

    const coins = await chain.deployed('PlainErc20', 'Alphabet', 'ABC', 18);
    const { transactionHash } = await chain.send(claimer.privateKey, coins, 'mint', [claimer.address, 7n]);

    expect(await chain.read(coins, 'balanceOf', [claimer.address])).toBe(7n);
    expect(await chain.receiptOf(transactionHash)).toMatchObject({ status: 'success' });
    // The same hash is unknown on another chain, so the two do not share a node.
    await expect((await chains.of('polygon')).receiptOf(transactionHash)).rejects.toThrow('could not be found');
    await chain.answer('eth_estimateGas', [{ from: claimer.address, to: claimer.address }]);
    expect(await chain.balanceOf(claimer.address)).toBe(10n ** 18n);
  });
});

it('A node of Polygon refuses a transaction that offers less than it asks for', async () => {
  const polygon = await chains.of('polygon');
  // Signs by hand instead of using `chain.send`, so that the test sets the gas price itself.
  const send = (gasPrice: bigint) =>
    privateKeyToAccount(claimer.privateKey)
      .signTransaction({ type: 'legacy', chainId: 137, nonce: 0, to: claimer.address, gas: 21_000n, gasPrice })
      .then((signed) => polygon.answer('eth_sendRawTransaction', [signed]));
  const price = BigInt((await polygon.answer('eth_gasPrice', [])) as string);

  await expect(send(price - 1n)).rejects.toThrow('underpriced');
  // Which complaint comes depends on what ran before: the claims on polygon use up the claimer's
  // nonce 0, while alone the account may lack funds. Both show that the price was accepted.
  await expect(send(price)).rejects.toThrow(/funds|nonce/i); // it has read on
});

describe('The node of a network', () => {
  let chain: NetworkChain;
  beforeAll(async () => {
    chain = await chains.of('testnet');
  });
  // The first test below sets a delay, which must not slow down the others.
  beforeEach(() => void (chain.fundingTime = 0));
  afterEach(() => chain.calm());

  // Goes over HTTP through the chain's front, as a wallet would. `chain.answer` lies behind that
  // front, so it would not meet the failures set with `front.fail`.
  async function ask(method: string, ...params: unknown[]): Promise<unknown> {
    const reply = await fetch(chain.nodeUrl, {
      method: 'POST',
      body: JSON.stringify({ jsonrpc: '2.0', id: 1, method, params }),
    });
    const { result, error } = (await reply.json()) as { result?: unknown; error?: { message: string } };
    if (error) throw new Error(error.message);
    return result;
  }

  const sendCoin = async (from: typeof claimer): Promise<unknown> => {
    // Counting pending transactions too gives a free nonce even while mining is switched off.
    const nonce = Number(await ask('eth_getTransactionCount', from.address, 'pending'));
    const signed = await privateKeyToAccount(from.privateKey).signTransaction({
      ...{ type: 'legacy', chainId: chain.chainId, nonce, to: from.address, value: 1n, gas: 21_000n },
      gasPrice: 1_000_000_000n,
    });
    return ask('eth_sendRawTransaction', signed);
  };

  it('gives a newcomer a coin to pay with, some time after he has asked, unless a test says no', async () => {
    const newcomer = accountOf('newcomer');
    // The delay lets the first attempt fail for lack of funds. That attempt is also what asks for
    // the coin, so the poll must come after it.
    chain.fundingTime = 200;
    await expect(sendCoin(newcomer)).rejects.toThrow('Insufficient funds');
    await expect.poll(() => chain.balanceOf(newcomer.address)).toBe(10n ** 18n);
    await sendCoin(newcomer);

    chain.fundsNewcomers = false;
    // Needs a fresh name, because the first newcomer has his coin by now.
    await expect(sendCoin(accountOf('poor newcomer'))).rejects.toThrow('Insufficient funds');
  });

  it('refuses a transaction, or lets it wait', async () => {
    // The 1 limits the failure to one call, so the claimer can send again below.
    chain.front.fail('eth_sendRawTransaction', new Error('OldNonce'), 1);
    await expect(sendCoin(claimer)).rejects.toThrow('OldNonce');

    await chain.mineEachTransaction(false);
    const waiting = await sendCoin(claimer);
    expect(await ask('eth_getTransactionReceipt', waiting)).toBeNull();
    await chain.mine();
    expect(await ask('eth_getTransactionReceipt', waiting)).toMatchObject({ status: '0x1' });
  });

  it('can say that many blocks have passed', async () => {
    const before = Number(await ask('eth_blockNumber'));

    chain.blocksAhead = 60_000;
    const now = (await ask('eth_blockNumber')) as string;
    expect(Number(now)).toBe(before + 60_000);
    // 0xc350 is 50,000, so the range ends at the pretended latest block, 60,000 or more. The
    // answer must be an empty list, not an error.
    expect(await ask('eth_getLogs', { fromBlock: '0xc350', toBlock: now })).toEqual([]);
  });

  it('is as at first after all that', async () => {
    // Sets four disturbances at once, for a single `calm` to undo.
    chain.fundsNewcomers = false;
    chain.blocksAhead = 60_000;
    chain.front.fail('*', 503);
    await chain.mineEachTransaction(false);

    await chain.calm();

    await chain.fund(accountOf('late newcomer').address);
    // An accepted transaction shows that the 503 is gone, its receipt that mining is back, and the
    // block number below that `blocksAhead` is reset.
    const sent = await sendCoin(accountOf('late newcomer'));
    // The node may answer before it has mined the transaction.
    await expect
      .poll(() => ask('eth_getTransactionReceipt', sent), { timeout: 10_000 })
      .toMatchObject({ status: '0x1' });
    expect(Number(await ask('eth_blockNumber'))).toBeLessThan(60_000);
  });

  it('goes back to a snapshot, its clock too', async () => {
    const time = async () => Number(((await ask('eth_getBlockByNumber', 'latest', false)) as Block).timestamp);
    const before = await time();
    const snapshot = await chain.snapshot();

    await chain.setTime(before + 1_000_000);
    expect(await time()).toBe(before + 1_000_000);

    await chain.goBack(snapshot);
    // The old latest block has its old time in any case. Only a new block shows whether the clock
    // went back as well.
    await chain.mine();
    // Leaves room for the real seconds that pass during the test.
    expect(await time()).toBeLessThan(before + 1_000);
  });
});

describe('Chains that were stopped', () => {
  it('leave no files behind, however long they grew', async () => {
    const home = await mkdtemp(join(tmpdir(), 'home-'));
    // The node inherits the environment, so whatever it writes to the home folder lands in this
    // empty one.
    vi.stubEnv('HOME', home);
    onTestFinished(async () => {
      vi.unstubAllEnvs();
      await rm(home, { recursive: true });
    });
    // Ignores `add`, so that these chains do not mount their endpoints over those of the shared
    // ones.
    const own = startChains({ ...server, add: () => undefined });

    // More than the 500 that anvil gets as `--prune-history`, so the chain grows past that limit.
    await (await own.of('testnet')).mine(600);
    await own.stop();

    expect(await readdir(home)).toEqual([]);
  });

  it('start no node for a question that comes late', async () => {
    const own = startChains({ ...server, add: () => undefined });
    // Stops the node after all if the call below starts one against expectation.
    onTestFinished(() => own.stop());

    await own.stop();

    await expect(own.of('testnet')).rejects.toThrow('stopped');
  });
});
