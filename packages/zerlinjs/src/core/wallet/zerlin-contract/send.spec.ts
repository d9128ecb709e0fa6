import type { Fault } from '@zerlin/sandbox/server';
import { keccak256, type Address, type Hex } from 'viem';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { startTestChains, walletsOn } from '../../../../test/chain.ts';
import { ChainClient } from '../../libs/chain-client/chain-client.ts';
import { ZerlinContract } from './zerlin-contract.ts';

vi.mock('../../libs/promise/pause.ts', () => ({ pause: () => new Promise(setImmediate) }));

const chains = await startTestChains();
const chain = await chains.of('zerlintestnet');
const builder = await walletsOn(chain);
const { maker, brand } = chain.accounts;

beforeEach(() => {
  chain.fundingTime = 0;
  vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(async () => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  await chain.calm();
});

function sleepForAnHour(): null {
  const now = Date.now;
  vi.spyOn(Date, 'now').mockImplementation(() => now() + 3_600_000);
  return null;
}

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

  it.each([
    ['another', '2'],
    ['an equal', '1'],
  ])('and %s one after it are two, although a node calls the first one’s nonce free for a while', async (_, next) => {
    const { address, contracts, web3 } = builder.fromRandomMnemonic();
    const approve = (amount: string) => contracts.zelkContract.methods.approve(brand.address, amount).send();
    await chain.mineEachTransaction(false);
    chain.front.forget();

    const first = approve('1');
    await expect.poll(sent).toHaveLength(1);
    chain.front.fail('eth_getTransactionCount', () => '0x0', 3);
    const second = approve(next);
    await expect.poll(() => chain.answer('eth_getTransactionCount', [address, 'pending'])).toBe('0x2');
    await chain.mine();

    expect((await second).receipt.transactionHash).not.toBe((await first).receipt.transactionHash);
    expect(await web3.getTransactionCount(address)).toBe(2);
  });

  it('gets the nonce after that of a mined one at once, although that has failed and the node is behind it', async () => {
    const { contracts, methods } = builder.fromRandomMnemonic();
    await expect(methods.recoverCertificate(999)).rejects.toHaveProperty('receipt');
    chain.front.fail('eth_getTransactionCount', () => '0x0');
    chain.front.forget();

    await contracts.zelkContract.methods.approve(brand.address, '1').send();

    const asked = chain.front.asked().map(({ name }) => name);
    expect(asked.slice(0, 2)).toEqual(['eth_getTransactionCount', 'eth_sendRawTransaction']);
  });

  it.each(['insufficient funds for gas * price + value', 'Upfront cost exceeds account balance'])(
    'of a newcomer is sent again if his first coin comes just after the refusal “%s”',
    async (refusal) => {
      chain.fundingTime = 60_000;
      const wallet = builder.fromRandomMnemonic();
      const payAndRefuse = async () => {
        await chain.fund(wallet.address as Address);
        throw new Error(refusal);
      };
      chain.front.fail('eth_sendRawTransaction', payAndRefuse, 1);
      chain.front.fail('eth_getTransactionByHash', new Error('transaction indexing is in progress'));

      expect((await wallet.methods.approveStore()).receipt.status).toBe(true);
    },
  );

  it('that the node refuses fails with the node’s message, and does not block the next', async () => {
    const wallet = builder.fromRandomMnemonic();
    chain.front.fail('eth_sendRawTransaction', new Error('OldNonce'), 1);

    await expect(wallet.methods.approveStore()).rejects.toMatchObject({ error: { message: 'OldNonce' } });
    expect((await wallet.methods.approveStore()).receipt.status).toBe(true);
  });

  const carryOut = (signed: string) => chain.answer('eth_sendRawTransaction', [signed]);
  const proxyError = () => new Response('Bad gateway', { status: 502 });
  const unknown = () => null;
  const refuse = (message: string) => () => Promise.reject(new Error(message));

  it.each<[string, reply: (signed: string) => unknown, question: Fault]>([
    ['never comes', () => new Promise(() => undefined), 500],
    ['is a proxy’s error', proxyError, unknown], // by a node that learns of it a moment later
    ['is no JSON', () => new Response('<html></html>'), () => 'nonsense'],
    ['refuses the copy that a browser sends after a cut-off request', carryOut, 'no JSON'],
    ['says that it has timed out', refuse('request timed out'), unknown],
    ['knows it already', refuse('already known'), unknown],
    ['knows it already, in Erigon’s words', refuse('INTERNAL_ERROR: existing tx with same hash'), unknown],
    ['has mined it already', refuse('nonce too low: next nonce 1, tx nonce 0'), unknown],
    ['has mined it already, in Nethermind’s words', refuse('OldNonce, Current nonce: 1'), unknown],
  ])('is done once it is mined, although the node’s reply %s', async (_, reply, question) => {
    const impatient = await walletsOn(chain, { httpProvider: new ChainClient(chain.nodeUrl, { timeLimit: 1000 }) });
    const wallet = impatient.fromRandomMnemonic();
    const carryOutAndReply = async ({ body }: { body: unknown }) => {
      const [signed] = (body as { params: [string] }).params;
      await carryOut(signed);
      return reply(signed);
    };
    chain.front.fail('eth_sendRawTransaction', carryOutAndReply, 1);
    chain.front.fail('eth_getTransactionByHash', question, 1);

    await Promise.all([wallet.methods.approveStore(), wallet.methods.approveStore()]);
    expect(await wallet.web3.getTransactionCount(wallet.address)).toBe(2);
  });

  it.each<[string, Fault]>([
    ['node', new Error('request timed out')],
    ['node’s gateway', 504],
  ])('is sent again if the %s has timed out before it passed it on', async (_, fault) => {
    chain.front.fail('eth_sendRawTransaction', fault, 1);

    expect((await builder.fromRandomMnemonic().methods.approveStore()).receipt.status).toBe(true);
  });

  it('is not done by the receipt of another transaction that the node names', async () => {
    const wallet = builder.fromRandomMnemonic();
    const older = (await wallet.methods.approveStore()).receipt.transactionHash;
    const { result: olderReceipt } = await wallet.web3.request({
      method: 'eth_getTransactionReceipt',
      params: [older],
    });
    chain.front.fail('eth_getTransactionReceipt', () => olderReceipt, 1);
    chain.front.fail('eth_getTransactionByHash', 'silent'); // or the wallet sends it again
    let signed: `0x${string}` = '0x';
    chain.front.fail(
      'eth_sendRawTransaction',
      ({ body }) => {
        [signed] = (body as { params: [typeof signed] }).params;
        return older;
      },
      1,
    );

    const sending = wallet.methods.approveStore();
    await expect.poll(() => signed).not.toBe('0x');
    await wallet.web3.sendRawTransaction(signed); // it reaches the chain by another way

    expect((await sending).receipt.transactionHash).toBe(keccak256(signed));
  });

  it('that the contract refuses fails with its receipt', async () => {
    const { smartAssetContract } = builder.fromRandomMnemonic().contracts;

    await expect(smartAssetContract.methods.recoverTokenToIssuer(999).send()).rejects.toMatchObject({
      receipt: { status: false },
    });
  });

  it('succeeds although the phone slept for an hour before it was mined, and is not online at once', async () => {
    const replies = [sleepForAnHour, proxyError];
    chain.front.fail('eth_getTransactionReceipt', () => replies.shift()!(), 2);

    expect((await builder.fromRandomMnemonic().methods.approveStore()).receipt.status).toBe(true);
  });

  it('fails with the first error when it has not reached the node', async () => {
    const impatient = await walletsOn(chain, { httpProvider: new ChainClient(chain.nodeUrl, { timeLimit: 1000 }) });
    chain.front.fail('eth_sendRawTransaction', 'silent', 1);
    chain.front.fail('eth_getTransactionByHash', sleepForAnHour, 1);

    await expect(impatient.fromRandomMnemonic().methods.approveStore()).rejects.toThrow(/took too long/);
  });

  /** The node accepts the next transaction, and drops it. */
  const dropNext = () => chain.front.fail('eth_sendRawTransaction', () => null, 1);
  const sent = () =>
    chain.front.asked('eth_sendRawTransaction').map(({ body }) => (body as { params: Hex[] }).params[0]!);

  it('is sent again, and not another one, if the node has dropped it', async () => {
    chain.front.forget();
    dropNext();

    const { receipt } = await builder.fromRandomMnemonic().methods.approveStore();

    expect(sent().map((signed) => keccak256(signed))).toEqual(Array(2).fill(receipt.transactionHash));
  });

  it('is waited for if the node that is asked has not heard of it, and others refuse a second copy', async () => {
    chain.front.forget();
    chain.front.fail('eth_getTransactionByHash', () => null);
    await chain.mineEachTransaction(false);
    const wallet = builder.fromRandomMnemonic();
    await wallet.web3.getTransactionCount(wallet.address); // funds it
    chain.front.fail('eth_getTransactionCount', () => '0x0');

    const sending = wallet.methods.approveStore();
    await expect.poll(() => sent().length).toBeGreaterThan(2);
    await chain.mine();

    expect((await sending).receipt.status).toBe(true);
  });

  it.each([
    ['ten seconds', 9, 0],
    ['a minute', 35, 1],
  ])(
    'that takes %s is noticed at once, although the node never says whether it still has it',
    async (_, nulls, asked) => {
      chain.front.forget();
      chain.front.fail('eth_getTransactionReceipt', () => null, nulls);
      chain.front.fail('eth_getTransactionByHash', 'silent');

      await builder.fromRandomMnemonic().methods.approveStore();

      expect(chain.front.asked('eth_getTransactionReceipt')).toHaveLength(nulls + 1);
      expect(chain.front.asked('eth_getTransactionByHash')).toHaveLength(asked);
    },
  );

  it('succeeds although one node knows that its nonce is used before another has its receipt', async () => {
    chain.front.fail('eth_getTransactionReceipt', () => null, 18);
    chain.front.fail('eth_getTransactionByHash', () => null);

    expect((await builder.fromRandomMnemonic().methods.approveStore()).receipt.status).toBe(true);
  });

  it.each([
    ['the next one', '2', { gasPrice: 1 }], // so cheap that the first could displace it
    ['an equal one', '1', {}],
  ])('that the node has dropped gives way to %s, which has got its nonce', async (_, amount, options) => {
    const { approve } = builder.fromRandomMnemonic().contracts.zelkContract.methods;
    chain.front.forget();
    dropNext();
    await chain.mineEachTransaction(false);

    const sending = Promise.allSettled([
      approve(brand.address, '1').send(),
      approve(brand.address, amount).send(options),
    ]);
    // One for the first, five for the second, and two before the first would be sent again. The last one waits in the
    // queue until the node has the second.
    await expect.poll(() => chain.front.asked('eth_getTransactionCount').length).toBeGreaterThan(7);
    await chain.mine();

    const error = { message: expect.stringContaining('OldNonce') };
    expect(await sending).toMatchObject([{ reason: { error } }, { value: { receipt: { status: true } } }]);
    expect(sent()).toHaveLength(2);
  });

  it('is signed by the node where that holds the key, with the gas that its caller gives', async () => {
    const { address, web3 } = builder.fromRandomMnemonic();
    await web3.request({ method: 'anvil_impersonateAccount', params: [address] });
    const { approve } = builder.buildZelkWalletFrom({ account: { address } }).contracts.zelkContract.methods;

    await expect(approve(brand.address, '1').send({ gas: 30_000 })).rejects.toMatchObject({
      receipt: { status: false },
    });
    expect((await approve(brand.address, '1').send({ gas: 90_000 })).receipt.status).toBe(true);
  });

  it('can be left to the node without waiting for its block', async () => {
    const wallet = builder.fromRandomMnemonic();
    const { address, web3 } = wallet;
    const contract = new ZerlinContract({ ...wallet.contracts.zelkContract, methods: {} }, wallet['services']);
    const transaction = { from: address, to: address, gas: 21_000, gasPrice: '0' };

    await expect(contract.zerlinSignMetamask(transaction)).rejects.toThrow(/signer/i);
    await web3.request({ method: 'anvil_impersonateAccount', params: [address] });
    await contract.zerlinSignMetamask(transaction);

    expect(await web3.getTransactionCount(address, 'pending')).toBe(1);
  });

  it('never seems sent when the node holds no key for the wallet', async () => {
    await expect(builder.readOnlyWallet().methods.approveStore()).rejects.toHaveProperty('error');
  });

  it('goes to the custom send callback when one is set', async () => {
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

it('A host hears of each transaction that was mined, and of no other', async () => {
  const wallet = builder.fromRandomMnemonic();
  const heard = vi.fn();
  wallet.watch.on('TransactionMined', heard);

  await expect(wallet.methods.recoverCertificate(999)).rejects.toHaveProperty('receipt');
  const result = await wallet.methods.approveStore();

  expect(heard.mock.calls).toEqual([[result]]);
});

it('A contract call is made from the wallet’s address, with the caller’s options', async () => {
  const wallet = builder.fromRandomMnemonic();
  chain.front.forget();

  await wallet.contracts.zelkContract.methods.balanceOf(brand.address).call({ gas: 90_000, gasPrice: '0', value: 0 });

  expect(chain.front.asked('eth_call')).toMatchObject([
    { body: { params: [{ from: wallet.address, gas: '0x15f90', gasPrice: '0x0', value: '0x0' }, 'latest'] } },
  ]);
});

describe('A transaction of a wallet whose key is in the browser’s extension', () => {
  /** A fake browser extension that forwards every request to the node, which impersonates the account. */
  async function walletOfExtension() {
    const { address, web3 } = builder.fromRandomMnemonic();
    await web3.request({ method: 'anvil_impersonateAccount', params: [address] });
    const request = vi.fn(async (asked: { method: string; params: unknown[] }) => (await web3.request(asked)).result);
    vi.stubGlobal('ethereum', { request });
    return { wallet: builder.fromMetamask(address), request };
  }

  it('is signed and sent there, and done once it is mined', async () => {
    const { wallet, request } = await walletOfExtension();
    chain.front.fail('eth_getTransactionReceipt', () => null, 2);

    const { receipt } = await wallet.methods.approveStore();

    const { store, zelk } = chain.addresses;
    const [sending, ...questions] = request.mock.calls.map(([{ method }]) => method);
    expect(sending).toBe('eth_sendTransaction');
    expect(questions.length).toBeGreaterThan(2);
    expect(new Set(questions)).toEqual(new Set(['eth_getTransactionReceipt']));
    expect(request.mock.calls[0]![0].params).toEqual([
      {
        from: wallet.address,
        to: zelk,
        data: expect.stringMatching(/^0x095ea7b3/),
        nonce: '0x0',
        gas: '0x7a120',
        gasPrice: '0x2540be400',
      },
    ]);
    expect(receipt).toMatchObject({ transactionHash: expect.any(String), from: wallet.address.toLowerCase() });
    expect(await wallet.contracts.zelkContract.methods.allowance(wallet.address, store).call()).toMatch(/^10{28}$/);
  });

  it('fails with its receipt when the contract refuses it', async () => {
    const { wallet } = await walletOfExtension();

    await expect(wallet.methods.recoverCertificate(999)).rejects.toMatchObject({ receipt: { status: '0x0' } });
  });

  it.each([
    ['refuses', () => Promise.reject(new Error('User denied the signature')), 'User denied the signature'],
    ['sends nothing', async () => `0x${'0'.repeat(64)}`, 'An error occurred while sending the transaction'],
  ])('fails when the extension %s, and does not hold up the next', async (_, answer, message) => {
    const { wallet, request } = await walletOfExtension();
    request.mockImplementationOnce(answer);

    await expect(wallet.methods.approveStore()).rejects.toThrow(message);
    await wallet.methods.approveStore();
  });
});
