import { TestBed } from '@angular/core/testing';
import { startSandbox, type Sandbox } from '@zerlin/sandbox';
import { recoverMessageAddress } from 'viem';
import { mnemonicToAccount } from 'viem/accounts';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { address, phrase } from '../../../../../test/wallets';
import { provideZerlin } from '../../../../../test/zerlin';
import { readTransaction } from './dapp-transaction';
import { WalletConnectRequestHandlerService } from './wallet-connect-request-handler.service';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await startSandbox();
  vi.stubGlobal('fetch', sandbox.fetch);
});
afterAll(() => sandbox.stop());

let handler: WalletConnectRequestHandlerService;
beforeEach(() => {
  const key = mnemonicToAccount(phrase).getHdKey().privateKey!;
  const wallet = { address, mnemnonic: phrase, privateKey: `0x${Buffer.from(key).toString('hex')}` };
  TestBed.configureTestingModule({ providers: [provideZerlin({ getWalletInstance: async () => wallet })] });
  handler = TestBed.inject(WalletConnectRequestHandlerService);
});

it('signs a message and sends a transaction on the chain of the request', async () => {
  const message = 'Hello';
  const signature = await handler.inTurn(99, () => handler.signPersonalMessage(message));
  expect(await recoverMessageAddress({ message, signature })).toBe(address);

  const transaction = readTransaction({ from: address, to: `0x${'35'.repeat(20)}`, value: '0x1' }, 99);
  const { hash } = await handler.inTurn(99, () => handler._sendTransaction(transaction));
  const sent = await (await sandbox.chain('mainnet')).answer('eth_getTransactionByHash', [hash]);
  expect(sent).toMatchObject({ from: address.toLowerCase(), value: '0x1', chainId: '0x63', type: '0x0' });
});
