import { afterEach, describe, expect, it, vi } from 'vitest';
import { address, addressFile } from '../../../../../test/address-file.ts';
import { Zerlin } from '../../../zerlin/zerlin.ts';

const builder = await new Zerlin().init('testnet', { protocolConfiguration: { ...addressFile, chainId: 1 } });

// The published example of EIP-155.
const transaction = {
  nonce: 9,
  gasPrice: '20000000000',
  gas: 21_000,
  to: `0x${'35'.repeat(20)}`,
  value: '0xde0b6b3a7640000',
};
const key = `0x${'46'.repeat(32)}`;
const unsigned = `ec098504a817c80082520894${'35'.repeat(20)}880de0b6b3a764000080808080`;
const signed =
  '0xf86c098504a817c800825208943535353535353535353535353535353535353535880de0b6b3a76400008025a028ef61340bd939bc2195fe537567866003e1a15d3c71ff63e1590620aa636276a067cbe9d8997f761aecb703304b3800ccf555c9f3dc64214b297fb1966a3b6d83';

describe('A wallet signs', () => {
  afterEach(() => vi.unstubAllGlobals());

  it('a transaction, given as an object or RLP-encoded', async () => {
    const { sign, signTransaction } = builder.fromPrivateKey(key).walletservice;

    expect((await signTransaction(transaction)).rawTransaction).toBe(signed);
    expect((await sign(unsigned)).signature).toBe(signed);
    expect((await sign(`0x${unsigned}`)).signature).toHaveLength(132);
  });

  it('a message', async () => {
    const wallet = builder.fromPrivateKey('0x4c0883a69102937d6231471b5dbb6204fe5129617082792ae468d01a3f362318');

    expect(await wallet.walletservice.sign('Some data')).toEqual({
      message: 'Some data',
      messageHash: '0x1da44b586eb0729ff70a73c326926f6ed5a25f5b056e7f47fbc6e58d86871655',
      signature:
        '0xb91467e570a6466aa9e9876cbcd013baba02900b8979d43fe208a4a4f339f5fd6007e74cd82e037b800186422fc2da167c747ef045e5d18a5f5d4300f8e1a0291c',
    });
  });

  it('through its caller, who gets a transaction as text', async () => {
    const answer = { message: '', signature: '0xsigned', messageHash: '0xhash' };
    const customSign = vi.fn(async () => answer);
    const wallet = builder.fromExternalWallet({ address: 'anyone', customSign });

    expect(await wallet.walletservice.signTransaction(transaction)).toEqual({
      rawTransaction: '0xsigned',
      transactionHash: '0xhash',
    });
    expect(customSign).toHaveBeenCalledWith(unsigned);
  });

  it('through the browser’s extension', async () => {
    const request = vi.fn(async () => '0xsigned');
    vi.stubGlobal('ethereum', { request });

    const { signature } = await builder.fromMetamask(address(1)).walletservice.sign('Hello');

    expect(signature).toBe('0xsigned');
    expect(request).toHaveBeenCalledWith({ method: 'personal_sign', params: ['Hello', address(1)] });
  });

  it.each([-1, 0.5])('no transaction with the gas price %s', async (gasPrice) => {
    await expect(
      builder.fromPrivateKey(key).walletservice.signTransaction({ ...transaction, gasPrice }),
    ).rejects.toThrow(RangeError);
  });
});
