import type { Address, Hex } from 'viem';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { startWorld } from '../../../../../test/world.ts';
import { Zerlin } from '../../../zerlin/zerlin.ts';

vi.mock('../../../libs/promise/pause.ts', () => ({ pause: () => new Promise(setImmediate) }));

const { sandbox, brand, builder, chain } = await startWorld();
const newWallet = () => builder.fromRandomMnemonic();
const ownerOf = async (id: number) => String(await chain.read('smartAsset', 'ownerOf', [id]));
const sent = () => chain.front.asked('eth_sendRawTransaction');
const wait = (milliseconds: number) => {
  const later = Date.now() + milliseconds;
  vi.spyOn(Date, 'now').mockImplementation(() => later);
};

describe('A certificate', () => {
  it('is claimed by whoever gets its owner’s link, once', async () => {
    const [anna, ben] = [newWallet(), newWallet()];
    const { id } = await brand.mint({ owner: anna.address as Address });

    const { passphrase, link } = await anna.methods.createCertificateRequestOwnershipLink(id, '', 'brand.example');
    expect(passphrase).toMatch(/^[a-z0-9]{12}$/);
    expect(link).toBe(`https://brand.example/${id},${passphrase}`);

    await ben.methods.requestCertificateOwnership(id, passphrase);
    expect(await ownerOf(id)).toBe(ben.address);
    await expect(anna.methods.requestCertificateOwnership(id, passphrase)).rejects.toEqual([
      { isTrue: false, code: 'token.requestable', message: 'certificate is not requestable' },
    ]);
  });

  it('is not claimed if the claimer has second thoughts while it is checked', async () => {
    const { id, passphrase } = await brand.mint();
    const already = sent().length;

    const claim = newWallet().methods.requestCertificateOwnership(id, passphrase, async () => {
      throw new Error('stolen');
    });

    await expect(claim).rejects.toThrow('stolen');
    expect(sent()).toHaveLength(already);
  });

  it('can’t be claimed without a coin to pay for it, and the claimer learns that', async () => {
    const { id, passphrase } = await brand.mint();
    chain.fundsNewcomers = false;
    let time = Date.now();
    vi.spyOn(Date, 'now').mockImplementation(() => (time += 1000));

    const claim = newWallet().methods.requestCertificateOwnership(id, passphrase);

    await expect(claim).rejects.toMatchObject([{ code: 'credit.POA', rawValue: '0' }]);
  });

  it('is claimed by a newcomer, whose coin to pay with comes some blocks later', async () => {
    const { id, passphrase } = await brand.mint();
    chain.fundingTime = 300;
    const newcomer = newWallet();

    await newcomer.methods.requestCertificateOwnership(id, passphrase);

    expect(await ownerOf(id)).toBe(newcomer.address);
  });

  it('may still be claimed once the wallet has given up waiting for the chain', async () => {
    const { id, passphrase } = await brand.mint();
    let time = Date.now();
    const clock = vi.spyOn(Date, 'now').mockImplementation(() => time);
    onTestFinished(() => clock.mockRestore());
    chain.front.fail('eth_getTransactionReceipt', () => ((time += 60_000), null));
    onTestFinished(() => chain.front.heal());

    const claim = newWallet().methods.requestCertificateOwnership(id, passphrase);

    await expect(claim).rejects.toMatchObject({ name: 'UnconfirmedError' });
  });

  it('is not claimed with a passphrase that is too long', async () => {
    const { id } = await brand.mint();

    await expect(newWallet().methods.requestCertificateOwnership(id, 'a'.repeat(33))).rejects.toThrow('privateKey');
  });

  it('is given away or destroyed by its owner alone', async () => {
    const anna = newWallet();
    const { id } = await brand.mint({ owner: anna.address as Address });
    const { transfer, destroyCertificate } = newWallet().methods;

    await expect(transfer(id, anna.address)).rejects.toThrow(`This wallet is not the owner of ${id}`);
    await expect(destroyCertificate(id)).rejects.toThrow(`This wallet is not the owner of ${id}`);
    expect(sent()).toEqual([]);

    await anna.methods.destroyCertificate(id);
    expect(await ownerOf(id)).toMatch(/^0x0{36}dead$/i);
  });

  it.each([
    ['the chain', false],
    ['the indexing service', true],
  ])('that does not exist has another owner, and during an outage nobody knows, with %s', async (_, enable) => {
    const custom = { httpFetch: sandbox.httpFetch, blockchainProxy: { enable } };
    const { methods } = (await new Zerlin().init('testnet', custom)).fromRandomMnemonic();
    const transfer = () => methods.transfer(999_999, brand.account.address);
    await expect(transfer()).rejects.toThrow('This wallet is not the owner of 999999');

    chain.front.fail('eth_call', 503);
    await expect(transfer()).rejects.toThrow('HTTP request failed');
  });

  it('is taken back by its issuer alone', async () => {
    const anna = newWallet();
    const { id } = await brand.mint({ owner: anna.address as Address });

    await expect(anna.methods.recoverCertificate(id)).rejects.toMatchObject({ receipt: { status: false } });
    await builder.fromPrivateKey(brand.account.privateKey).methods.recoverCertificate(id);
    expect(await ownerOf(id)).toBe(brand.account.address);
  });
});

describe('A prepared claim', () => {
  const asked = () => chain.front.asked().map(({ name }) => name);

  /** A claim whose user has touched the slider several times. */
  async function prepare(passphraseOf = (passphrase: string) => passphrase) {
    const certificate = await brand.mint();
    const wallet = newWallet();
    const claimed = [certificate.id, passphraseOf(certificate.passphrase)] as const;
    chain.front.forget();
    for (let touches = 0; touches < 3; touches++) wallet.passphrases.prepareOwnershipRequest(...claimed);
    // The wallet of an earlier test may still wait for its receipt.
    const prepared = () => asked().filter((name) => name !== 'eth_getTransactionReceipt');
    await expect.poll(() => prepared().sort()).toEqual(['eth_call', 'eth_getTransactionCount']);
    // The log has a request before its answer. Until then the nonce can change, and the newcomer has no coin.
    const { diagnosis, utils } = wallet['services'];
    await Promise.all([diagnosis.claimCheck.ask(...claimed), utils.askForTerms()]);
    chain.front.forget();
    return { ...certificate, wallet, claim: () => wallet.methods.requestCertificateOwnership(...claimed) };
  }

  it('is sent at once, and its answers serve no other', async () => {
    const { id, wallet, claim } = await prepare();
    await claim();
    expect(new Set(asked())).toEqual(new Set(['eth_sendRawTransaction', 'eth_getTransactionReceipt']));
    expect(await ownerOf(id)).toBe(wallet.address);

    await expect(claim()).rejects.toMatchObject([{ code: 'token.requestable' }]);
    expect(sent()).toHaveLength(1);
  });

  it('is not sent if the chain says no', async () => {
    const { claim } = await prepare(() => 'another');
    await expect(claim()).rejects.toMatchObject([{ code: 'token.requestable' }]);
    expect(sent()).toEqual([]);
  });

  it('asks nothing twice on a slow network', async () => {
    const { id, passphrase } = await brand.mint();
    const wallet = newWallet();
    chain.front.forget();
    chain.front.fail('eth_call', { late: 100 }, 1);
    chain.front.fail('eth_getTransactionCount', { late: 300 }, 1);

    wallet.passphrases.prepareOwnershipRequest(id, passphrase);
    const claim = wallet.methods.requestCertificateOwnership(id, passphrase);
    wait(6000);
    await claim;

    expect(await ownerOf(id)).toBe(wallet.address);
    expect(chain.front.asked('eth_getTransactionCount')).toHaveLength(1);
  });

  type Prepared = Awaited<ReturnType<typeof prepare>>;
  const sendAsWell = ({ wallet }: Prepared) => builder.fromPrivateKey(wallet.privateKey!).methods.approveStore();

  it.each<[string, meanwhile: (prepared: Prepared) => unknown, transactions: number, sends: number]>([
    ['is too old', () => wait(5000), 1, 1],
    ['has been used by this phone', sendAsWell, 2, 2],
    ['is about to be used by this phone', (prepared) => void sendAsWell(prepared), 2, 2],
    [
      'has been used by another phone',
      async ({ wallet }) => {
        await chain.send(wallet.privateKey as Hex, 'zelk', 'approve', [brand.account.address, 1n]);
        chain.front.fail('eth_getTransactionByHash', () => (wait(60_000), null)); // asked for a minute
      },
      2,
      2, // the first is refused
    ],
    [
      'was used to cancel something before',
      async ({ wallet }) => {
        await wallet.methods.cancelTransactions({ fromNonce: 0, gasPrice: 100_000_000_000 });
        chain.front.fail('eth_getTransactionByHash', () => (wait(60_000), null));
      },
      2,
      3, // the second is refused
    ],
    [
      'is used by another phone once the node has accepted the claim',
      ({ wallet }) => {
        const useNonce = () => chain.send(wallet.privateKey as Hex, 'zelk', 'approve', [brand.account.address, 1n]);
        chain.front.fail('eth_sendRawTransaction', useNonce, 1);
      },
      2,
      2, // the first is dropped
    ],
  ])('gets another nonce if the first one %s', async (_, meanwhile, transactions, sends) => {
    const prepared = await prepare();
    const { id, wallet, claim } = prepared;
    await meanwhile(prepared);
    await claim();

    expect(await ownerOf(id)).toBe(wallet.address);
    expect(await wallet.web3.getTransactionCount(wallet.address)).toBe(transactions);
    expect(sent()).toHaveLength(sends);
  });

  it('is not sent again if the owner’s other phone has sent the same', async () => {
    const { id, passphrase, wallet, claim } = await prepare();
    const request = await wallet['services'].certificateUtils.customRequestTokenFactory(id, passphrase);
    chain.front.fail(
      'eth_sendRawTransaction',
      () => chain.send(wallet.privateKey as Hex, 'store', 'requestToken', request.arguments),
      1,
    );

    await expect(claim()).rejects.toMatchObject([{ code: 'transaction.nonceTooLow' }]);
    expect(await ownerOf(id)).toBe(wallet.address);
    expect(sent()).toHaveLength(1);
  });
});

describe('A claim whose nonce is used while it is pending', () => {
  type Phone = ReturnType<typeof newWallet>;
  const cancel = ({ methods }: Phone, fromNonce = 0) =>
    methods.cancelTransactions({ fromNonce, gasPrice: 100_000_000_000 });
  const sendElsewhere = ({ privateKey }: Phone) =>
    chain.send(privateKey as Hex, 'zelk', 'approve', [brand.account.address, 1n]);

  /** The node answers the claim's sending only after `meanwhile`, and drops the claim. */
  async function claimDuring(meanwhile: (wallet: Phone) => Promise<unknown>) {
    const { id, passphrase } = await brand.mint();
    const wallet = newWallet();
    chain.front.forget();
    chain.front.fail('eth_sendRawTransaction', () => meanwhile(wallet), 1);
    const claim = () => wallet.methods.requestCertificateOwnership(id, passphrase);
    const outcome = await claim().catch((reasons: unknown) => reasons);
    return { id, wallet, claim, outcome };
  }

  it.each<[string, meanwhile: (wallet: Phone) => Promise<unknown>]>([
    ['by the wallet', cancel],
    ['by another wallet of the same account', ({ privateKey }) => cancel(builder.fromPrivateKey(privateKey!))],
    [
      'before the node has seen it',
      async (wallet) => {
        await cancel(wallet);
        chain.front.fail('eth_getTransactionByHash', () => (wait(60_000), null), 1);
        throw new Error('nonce too low');
      },
    ],
  ])('fails if it was cancelled %s, and can be made again', async (_, meanwhile) => {
    const { id, wallet, claim, outcome } = await claimDuring(meanwhile);

    expect(outcome).toMatchObject([{ code: 'transaction.nonceTooLow' }]);
    expect(await ownerOf(id)).not.toBe(wallet.address);
    expect(sent()).toHaveLength(2);

    await claim();
    expect(await ownerOf(id)).toBe(wallet.address);
  });

  it.each<[string, cancelInVain: (wallet: Phone) => Promise<unknown>]>([
    [
      'too late',
      async (wallet) => {
        chain.front.fail('eth_getTransactionByHash', () => (wait(60_000), null), 1);
        await expect(cancel(wallet)).rejects.toThrow('nonce too low');
      },
    ],
    ['another transaction', (wallet) => cancel(wallet, 1)],
  ])('begins anew if another phone has used it, and the wallet has cancelled %s', async (_, cancelInVain) => {
    const { id, wallet } = await claimDuring(async (each) => {
      await sendElsewhere(each);
      await cancelInVain(each);
    });

    expect(await ownerOf(id)).toBe(wallet.address);
  });
});

describe('A product', () => {
  it('is declared missing by its owner, and found again', async () => {
    const anna = newWallet();
    const { id } = await brand.mint({ owner: anna.address as Address });
    const { getMissingOrStolenStatus } = newWallet()['services'].lostAndStolen;

    await anna.methods.setMissingStatus(id);
    expect(await getMissingOrStolenStatus(String(id))).toEqual({ isMissing: true, isStolen: false });

    await anna.methods.unsetMissingStatus(id);
    expect(await getMissingOrStolenStatus(id)).toEqual({ isMissing: false, isStolen: false });
    await expect(anna.methods.setStolenStatus(id)).rejects.toMatchObject({ receipt: { status: false } });
  });
});
