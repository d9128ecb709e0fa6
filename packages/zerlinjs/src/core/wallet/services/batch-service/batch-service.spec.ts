import { afterEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { startTestChains, walletsOn } from '../../../../../test/chain.ts';
import type { ZerlinWallet } from '../../zerlin-wallet.ts';

vi.mock(import('../../../libs/promise/pause.ts'), () => ({
  pause: () => new Promise((resolve) => setTimeout(resolve, 5)),
}));

const chain = await (await startTestChains()).of('zerlintestnet');
const builder = await walletsOn(chain);

const batchOf = (wallet: ZerlinWallet) => wallet['services'].batches;
const approval = (wallet: ZerlinWallet, amount: number) =>
  wallet.contracts.zelkContract.methods.approve(chain.addresses.store, String(amount));
const allowance = (wallet: ZerlinWallet) =>
  wallet.contracts.zelkContract.methods.allowance(wallet.address, chain.addresses.store).call();

describe('A batch', () => {
  afterEach(() => vi.restoreAllMocks());

  it('is mined in the order in which it was filled, beside other transactions of the wallet', async () => {
    const wallet = builder.fromRandomMnemonic();
    for (const amount of [1, 2, 3]) batchOf(wallet).addToBatch(approval(wallet, amount));

    const [outcome] = await Promise.all([batchOf(wallet).executeBatch(), wallet.methods.approveStore()]);

    expect(outcome).toBe('Everything is awesome');
    expect(await wallet.web3.getTransactionCount(wallet.address)).toBe(4);
    expect(await allowance(wallet)).toBe(`1${'0'.repeat(28)}`);
  });

  it('gets nonces after those of the last one, although another node is behind that', async () => {
    const wallet = builder.fromRandomMnemonic();
    for (const amount of [1, 2]) batchOf(wallet).addToBatch(approval(wallet, amount));
    await batchOf(wallet).executeBatch();

    chain.front.fail('eth_getTransactionCount', () => '0x1');
    onTestFinished(() => chain.front.heal());
    await batchOf(wallet).addToBatch(approval(wallet, 3)).executeBatch();

    expect(await allowance(wallet)).toBe('3');
  });

  it('sends nothing when a signature fails, and can be retried', async () => {
    const { privateKey, address } = builder.fromRandomMnemonic();
    const customSign = vi.fn(builder.fromPrivateKey(privateKey!).walletservice.sign);
    customSign.mockRejectedValueOnce(new Error('not now'));
    const wallet = builder.fromExternalWallet({ address, customSign });
    for (const amount of [1, 2]) batchOf(wallet).addToBatch(approval(wallet, amount));

    await expect(batchOf(wallet).executeBatch()).rejects.toThrow('not now');
    expect(await wallet.web3.getTransactionCount(address, 'pending')).toBe(0);

    await batchOf(wallet).executeBatch();
    expect(await wallet.web3.getTransactionCount(address)).toBe(2);
    expect(await allowance(wallet)).toBe('2');
  });
});

it('A pending transaction is cancelled by a zero-value transfer', async () => {
  const wallet = builder.fromRandomMnemonic();
  const { web3, walletservice, utils, contracts } = wallet;
  await chain.mineEachTransaction(false);
  const call = approval(wallet, 1).encodeABI();
  const { rawTransaction } = await walletservice.signTransaction(
    await utils.prepareTransaction(call, contracts.zelkContract.options.address),
  );
  await web3.sendRawTransaction(rawTransaction);

  chain.front.forget();
  const cancelled = wallet.methods.cancelTransactions({ fromNonce: 0 });
  await vi.waitUntil(() => chain.front.asked('eth_getTransactionReceipt').length > 0);
  await chain.mineEachTransaction(true);
  await chain.mine();
  await cancelled;

  expect(await web3.getTransactionCount(wallet.address)).toBe(1);
  expect(await allowance(wallet)).toBe('0');
});
