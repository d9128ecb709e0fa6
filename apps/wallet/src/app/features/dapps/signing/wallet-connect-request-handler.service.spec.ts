import { TestBed } from '@angular/core/testing';
import { startSandbox, type PlainChain, type Sandbox } from '@zerlin/sandbox';
import type { ZerlinWallet, ZerlinWalletBuilder } from '@zerlin/zerlinjs';
import { queueTransaction } from '@zerlin/zerlinjs/kit';
import {
  parseTransaction,
  recoverAddress,
  recoverMessageAddress,
  recoverTypedDataAddress,
  toHex,
  type Hex,
} from 'viem';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { address, otherAddress, otherPhrase, phrase } from '../../../../../test/wallets';
import { provideZerlin } from '../../../../../test/zerlin';
import { initPlainSdk } from '../../../core/account/plain-sdk';
import { readTransaction } from './dapp-transaction';
import { WalletConnectRequestHandlerService } from './wallet-connect-request-handler.service';

const receiver = '0x3535353535353535353535353535353535353535';
const gwei = 10n ** 9n;

let sandbox: Sandbox;
let sdk: ZerlinWalletBuilder;
let polygon: PlainChain;
let wallet: ZerlinWallet;
let handler: WalletConnectRequestHandlerService;

beforeAll(async () => {
  sandbox = await startSandbox();
  vi.stubGlobal('fetch', sandbox.fetch);
  sdk = await initPlainSdk('polygon');
  polygon = await sandbox.chain('polygon');
  for (const chain of [polygon, await sandbox.chain('ethereum')]) await chain.fund(address);
});
afterAll(() => sandbox.stop());

beforeEach(() => {
  wallet = sdk.fromMnemonic(phrase);
  TestBed.configureTestingModule({ providers: [provideZerlin({ getWalletInstance: async () => wallet })] });
  handler = TestBed.inject(WalletConnectRequestHandlerService);
});
afterEach(() => sandbox.calm());

/** Carries out a request of WalletConnect 1 on Polygon. */
const ask = (method: string, ...params: unknown[]) =>
  handler.inTurn(137, () => handler.handleRequest({ method, params }));

/** What the user has agreed to. */
const terms = { gas: 60_000, gasPrice: 40e9 };

/** Sends a transaction as WalletConnect 2 does, and reads it and its receipt from the chain. */
async function send(transaction: object, chain = polygon) {
  const read = readTransaction({ from: address, ...terms, ...transaction }, chain.chainId);
  const { hash } = await handler.inTurn(chain.chainId, () => handler._sendTransaction(read));
  return outcomeOf(hash, chain);
}

async function outcomeOf(hash: unknown, chain = polygon) {
  const sent = (await chain.answer('eth_getTransactionByHash', [hash])) as Record<string, string>;
  // The node mines it a moment after it has answered.
  const receipt = await vi.waitUntil(() => chain.answer('eth_getTransactionReceipt', [hash]));
  return { ...sent, ...(receipt as typeof sent) };
}

describe('A message', () => {
  const text = 'hello';
  const hex = '0x68656c6c6f';
  const digest = `0x${'ab'.repeat(32)}` as const;

  it.each([
    ['text', text, { message: text }],
    ['hex text', hex, { message: text }],
    ['an odd number of hex digits', '0x123', { message: '0x123' }],
    ['hex text of a digest', digest, { message: { raw: digest } }],
  ])('of %s is signed as the bytes that it means', async (_, data, { message }) => {
    const { result } = await ask('personal_sign', data, address);
    expect(await recoverMessageAddress({ message, signature: result as Hex })).toBe(address);
  });

  it('of 32 bytes is signed as a digest by eth_sign, any other as a message', async () => {
    const { result: signature } = await ask('eth_sign', address, digest);
    expect(await recoverAddress({ hash: digest, signature: signature as Hex })).toBe(address);

    for (const raw of [digest.slice(0, -2), `${digest}ab`] as Hex[]) {
      const { result: signature } = await ask('eth_sign', address, raw);
      expect(await recoverMessageAddress({ message: { raw }, signature: signature as Hex })).toBe(address);
    }
    await expect(ask('eth_sign', address, text)).rejects.toThrow('no hex text');
  });

  it('of typed data is signed when it is a text, and not a list that JSON reads as one', async () => {
    const order = { types: { Order: [{ name: 'boats', type: 'uint8' }] }, message: { boats: 2 } };
    const json = JSON.stringify(order);
    const signature = (await ask('eth_signTypedData', address, json)).result as Hex;
    expect(await recoverTypedDataAddress({ ...order, primaryType: 'Order', signature })).toBe(address);
    await expect(ask('eth_signTypedData', address, [json])).rejects.toThrow('no text');
  });

  it('is signed for the wallet’s own account only, whatever the letter case', async () => {
    const refused = { errorMsg: 'Address requested does not match active account' };
    expect(await ask('personal_sign', text, otherAddress)).toEqual(refused);
    expect(await ask('eth_signTypedData', otherAddress, '{}')).toEqual(refused);
    expect(await ask('eth_sendTransaction', { from: otherAddress })).toEqual(refused);
    expect(await ask('personal_sign', text, address.toLowerCase())).toHaveProperty('result');
    await expect(ask('personal_sign', text)).rejects.toThrow('no account');
  });

  it('is signed with the new key after an import, and by no wallet without a phrase', async () => {
    await handler.init();
    wallet = sdk.fromMnemonic(otherPhrase);
    expect(await ask('personal_sign', text, otherAddress)).toHaveProperty('result');

    wallet = sdk.readOnlyWallet();
    await expect(ask('personal_sign', text, wallet.address)).rejects.toThrow('no recovery phrase');
  });
});

describe('A transaction', () => {
  it('of WalletConnect 1 is sent at the gas station’s price', async () => {
    const transaction = { from: address, to: receiver, value: '0x5', data: '', gas: '0x5208', nonce: 0 };
    const { result } = await ask('eth_sendTransaction', { ...transaction, gasPrice: 30.5, maxFeePerGas: '0x1' });
    expect(await outcomeOf(result)).toMatchObject({ status: '0x1', to: receiver, value: '0x5', gas: '0x5208' });
    expect(await outcomeOf(result)).toMatchObject({ type: '0x0', gasPrice: `0x${(30_500_000_000).toString(16)}` });

    await expect(ask('eth_sendTransaction', { ...transaction, gasPrice: '0x12a05f200' })).rejects.toThrow('no price');
  });

  it('is paid at the price that it names', async () => {
    const price = `0x${(40n * gwei).toString(16)}`;
    const tip = `0x${(30n * gwei).toString(16)}`;
    const to = receiver;
    expect(await send({ to, gasPrice: price })).toMatchObject({ status: '0x1', type: '0x0', gasPrice: price });
    const withTip = { to, gasPrice: undefined, maxFeePerGas: price };
    expect(await send({ ...withTip, maxPriorityFeePerGas: tip })).toMatchObject({
      status: '0x1',
      type: '0x2',
      maxFeePerGas: price,
      maxPriorityFeePerGas: tip,
    });
    expect(await send(withTip)).toMatchObject({ type: '0x2', maxFeePerGas: price });
  });

  it('is signed and paid with its access list', async () => {
    const accessList = [{ address: receiver, storageKeys: [`0x${'0'.repeat(64)}`] }];
    const sent = { status: '0x1', accessList, gasUsed: toHex(21_000 + 2400 + 1900) };
    expect(await send({ to: receiver, accessList })).toMatchObject({ ...sent, type: '0x1' });
    const price = { gasPrice: undefined, maxFeePerGas: terms.gasPrice };
    expect(await send({ to: receiver, accessList, ...price })).toMatchObject({ ...sent, type: '0x2' });
  });

  it('of WalletConnect 1 goes through without its access list, though its gas was reckoned with that', async () => {
    const [reader, caller] = [
      '0x00000000000000000000000000000000cafe0001',
      '0x00000000000000000000000000000000cafe0002',
    ];
    await polygon.answer('anvil_setCode', [reader, '0x600054600154600254']); // reads three slots
    const callOrRevert = `0x6000600060006000600073${reader.slice(2)}5af1602857600080fd5b`;
    await polygon.answer('anvil_setCode', [caller, callOrRevert]);
    const storageKeys = [0, 1, 2].map((slot) => toHex(slot, { size: 32 }));
    const call = { from: address, to: caller, accessList: [{ address: reader, storageKeys }] };
    const gas = await polygon.answer('eth_estimateGas', [call]);

    const prices = { gasPrice: 30, maxFeePerGas: '0x1', maxPriorityFeePerGas: '0x1' };
    const { result } = await ask('eth_sendTransaction', { ...call, ...prices, gas, type: '0x2' });
    expect(await outcomeOf(result)).toMatchObject({ status: '0x1', type: '0x0' });
  });

  it.each([
    ['gas', { gasPrice: 1 }],
    ['price', { gas: 21_000 }],
  ])('is not signed without the %s that the user has agreed to', async (missing, given) => {
    const transaction = readTransaction({ to: receiver, ...given });
    await expect(handler.inTurn(137, () => handler._signTransaction(transaction))).rejects.toThrow(missing);
  });

  it('creates a contract when it has no receiver', async () => {
    const { contractAddress, status } = await send({ to: '', data: '0x600160005360016000f3' });
    expect(status).toBe('0x1');
    expect(await polygon.answer('eth_getCode', [contractAddress, 'latest'])).toBe('0x01');
  });

  it('is signed without being sent, with the nonce that it names', async () => {
    const complete = { from: address, to: receiver, gas: 21000, gasPrice: 1, nonce: 0 };
    const signed = await handler.inTurn(80001, () => handler._signTransaction(readTransaction(complete)));
    expect(parseTransaction(signed)).toMatchObject({ chainId: 80001, nonce: 0, gas: 21000n });

    const { result } = await ask('eth_signTransaction', complete);
    expect(parseTransaction(result as Hex)).toMatchObject({ chainId: 137, gasPrice: gwei });
    expect(polygon.front.asked('eth_sendRawTransaction')).toEqual([]);
  });

  it('is refused for another chain or account, and where the wallet has no node', async () => {
    const to = receiver;
    const sendOn = (chainId: number, transaction: object) =>
      handler.inTurn(chainId, () => handler._sendTransaction(readTransaction({ ...terms, ...transaction })));
    await expect(sendOn(137, { to, chainId: 99 })).rejects.toThrow('another chain');
    await expect(sendOn(137, { to, from: otherAddress })).rejects.toThrow('does not match');
    await expect(sendOn(80001, { to })).rejects.toThrow('no node of chain 80001');
  });

  it('is sent once, also when the node’s answer is lost', async () => {
    polygon.front.fail('eth_sendRawTransaction', 'cut off', 1);
    expect(await send({ to: receiver })).toMatchObject({ status: '0x1' });

    polygon.front.fail('eth_sendRawTransaction', 503, 1);
    await expect(send({ to: receiver })).rejects.toThrow(/^The node did not answer. Transaction 0x\w{64} may have/);

    polygon.front.fail('eth_sendRawTransaction', new Error('nonce too low'), 1);
    await expect(send({ to: receiver })).rejects.toThrow(/^nonce too low$/);

    expect(polygon.front.asked('eth_sendRawTransaction')).toHaveLength(3);
  });

  it('is a second one if an equal one was just sent, although another node is behind that', async () => {
    const nonce = await polygon.answer('eth_getTransactionCount', [address, 'pending']);
    const payment = { to: receiver, value: '0x5' };
    const first = await send(payment);
    polygon.front.fail('eth_getTransactionCount', () => nonce);
    const second = await send(payment);

    expect(Number(second['nonce'])).toBe(Number(first['nonce']) + 1);
  });

  it.each([
    ['the node then does not say whether it has it', 'nonce too low', 503],
    ['another node behind the same address does not have it yet', 'already known', undefined],
    ['its gateway has waited too long for the node', 'request timed out', undefined],
  ])('may have been sent, although the answer was an error: %s', async (_, refusal, outage) => {
    polygon.front.fail('eth_sendRawTransaction', new Error(refusal), 1);
    if (outage) polygon.front.fail('eth_getTransactionByHash', outage, 1);
    await expect(send({ to: receiver })).rejects.toThrow('may have been sent');
  });
});

describe('Requests that come together', () => {
  it('are each carried out on their own chain, also after one that failed', async () => {
    const ethereum = await sandbox.chain('ethereum');
    const failing = handler.inTurn(77, () => Promise.reject(new Error('The dApp has left')));
    const sent = Promise.all([
      send({ to: receiver }),
      send({ to: receiver }, ethereum),
      send({ to: receiver }),
      send({ to: receiver }, ethereum),
    ]);
    await expect(failing).rejects.toThrow('has left');
    expect((await sent).map(({ chainId, status }) => [chainId, status])).toEqual([
      ['0x89', '0x1'],
      ['0x1', '0x1'],
      ['0x89', '0x1'],
      ['0x1', '0x1'],
    ]);
  });

  it('wait no longer than the time limit for one that hangs, which then sends nothing', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] });
    let finish!: () => void;
    const ownTransfer = queueTransaction(137, address, () => new Promise<void>((resolve) => (finish = resolve)));
    const late = expect(send({ to: receiver, gas: 21000 })).rejects.toThrow('no answer');
    const next = handler.inTurn(99, async () => handler.chainId());
    await vi.advanceTimersByTimeAsync(91_000);
    vi.useRealTimers();
    await late;
    expect(await next).toBe(99);

    finish();
    await ownTransfer;
    await queueTransaction(137, address, async () => undefined); // comes after the late one
    expect(polygon.front.asked('eth_sendRawTransaction')).toEqual([]);
  });
});

describe('The chain', () => {
  it('is none at first, then the one that the wallet could last send on', async () => {
    const state = () => [handler.account(), handler.chainId(), handler.rpcUrl()];
    expect(state()).toEqual([null, -1, null]);
    expect(await handler.init()).toBe(true);
    expect(state()).toEqual([address, 1, '/sandbox/node-ethereum']);
    expect(await handler.init(80001)).toBe(false);
    expect(await handler.trySwitchChain(5)).toBe(false);
    expect(state()).toEqual([address, 1, '/sandbox/node-ethereum']);
    expect(await handler.trySwitchChain(1)).toBe(true);
  });

  it('changes at the request of a dApp, to one that the wallet serves', async () => {
    expect(await ask('wallet_switchEthereumChain', { chainId: '0x63' })).toEqual({ result: null });
    expect(handler.chainId()).toBe(99);
    const refused = { errorMsg: 'Unable to switch to requested chain' };
    expect(await ask('wallet_switchEthereumChain', { chainId: '0x5' })).toEqual(refused);
    expect(await ask('wallet_switchEthereumChain')).toEqual(refused);
    expect(await ask('eth_accounts')).toEqual({});
  });
});
