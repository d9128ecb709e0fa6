import { keccak256 } from 'viem';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { startTestChains, walletsOn } from '../../../../test/chain.ts';
import { ChainClient } from '../chain-client/chain-client.ts';

const chains = await startTestChains();
const chain = await chains.of('zerlintestnet');
const builder = await walletsOn(chain);
const { maker, brand } = chain.accounts;

beforeEach(() => void vi.spyOn(console, 'error').mockReturnValue());
afterEach(() => vi.restoreAllMocks());

describe('A transaction', () => {
  it('claims a certificate for whoever holds its passphrase', async () => {
    const wallet = builder.fromRandomMnemonic();
    const passphrase = builder.fromPassPhrase('abc123xyz789');
    await chain.send(maker.privateKey, 'creditHistory', 'addCredits', [brand.address, 0, 1]);
    await builder
      .fromPrivateKey(brand.privateKey)
      .contracts.storeContract.methods.hydrateToken(
        '42',
        keccak256('0x01'),
        'https://brand.example/42',
        passphrase.address,
        2_000_000_000,
        true,
        maker.address,
      )
      .send();

    const { signature, messageHash } = await passphrase.utils.signProofForRequestToken(
      42,
      wallet.address,
      passphrase.privateKey!,
    );
    const { receipt } = await wallet.contracts.storeContract.methods
      .requestToken(42, messageHash, false, maker.address, signature)
      .send();

    const { ownerOf, tokenURI, balanceOf } = wallet.contracts.smartAssetContract.methods;
    expect(receipt).toMatchObject({ status: true, from: wallet.address.toLowerCase() });
    expect(await ownerOf(42).call()).toBe(wallet.address);
    expect(await tokenURI(42).call()).toBe('https://brand.example/42');
    expect(await balanceOf(wallet.address).call()).toBe('1');
    expect(
      await wallet.contracts.smartAssetContract.getPastEvents('Transfer', { filter: { _to: wallet.address } }),
    ).toMatchObject([
      {
        event: 'Transfer',
        returnValues: { _from: brand.address, _to: wallet.address, _tokenId: '42' },
        blockNumber: receipt.blockNumber,
        transactionHash: receipt.transactionHash,
      },
    ]);
  });

  it('gets a nonce of its own when several wallets of one key send at once', async () => {
    const { privateKey } = builder.fromRandomMnemonic();
    const wallets = [1, 2, 3].map(() => builder.fromPrivateKey(privateKey!));

    const results = await Promise.all(wallets.map((wallet) => wallet.methods.approveStore()));

    expect(new Set(results.map(({ receipt }) => receipt.transactionHash)).size).toBe(3);
    expect(await wallets[0]!.web3.getTransactionCount(wallets[0]!.address)).toBe(3);
  });

  it('that the node refuses fails with the node’s own words, and does not hold up the next', async () => {
    const wallet = builder.fromRandomMnemonic();
    chain.front.fail('eth_sendRawTransaction', new Error('OldNonce'), 1);

    await expect(wallet.methods.approveStore()).rejects.toMatchObject({ error: { message: 'OldNonce' } });
    expect((await wallet.methods.approveStore()).receipt.status).toBe(true);
  });

  it('that the contract refuses fails with its receipt', async () => {
    const { smartAssetContract } = builder.fromRandomMnemonic().contracts;

    await expect(smartAssetContract.methods.recoverTokenToIssuer(999).send()).rejects.toMatchObject({
      receipt: { status: false },
    });
  });

  it('is given up when the node stays silent', async () => {
    const impatient = await walletsOn(chain, { httpProvider: new ChainClient(chain.nodeUrl, { timeLimit: 100 }) });
    chain.front.fail('eth_sendRawTransaction', 'silent', 1);

    await expect(impatient.fromRandomMnemonic().methods.approveStore()).rejects.toThrow(/took too long/);
  });

  it('never seems sent when the node holds no key for the wallet', async () => {
    await expect(builder.readOnlyWallet().methods.approveStore()).rejects.toHaveProperty('error');
  });

  it('goes to the host where the host wants to send it', async () => {
    const send = vi.fn(async () => ({ receipt: 'theirs' }));
    const wallet = builder.fromRandomMnemonic().setCustomSendTransaction(send);

    const result = await wallet.methods.approveStore();

    const readable = {
      contractName: 'zelk',
      name: 'approve',
      signature: '0x095ea7b3',
      arguments: [
        { name: '_spender', value: chain.addresses.store },
        { name: '_value', value: `1${'0'.repeat(28)}` },
      ],
    };
    expect(send).toHaveBeenCalledWith(expect.objectContaining({ nonce: 0 }), expect.objectContaining(readable));
    expect(result).toMatchObject({ receipt: 'theirs', nonce: 0, readableTransaction: readable });
  });
});
