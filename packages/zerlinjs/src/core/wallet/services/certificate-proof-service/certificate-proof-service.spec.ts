import { pad, toFunctionSelector, type Address } from 'viem';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { startWorld } from '../../../../../test/world.ts';
import { Zerlin } from '../../../zerlin/zerlin.ts';

vi.mock(import('../../../libs/promise/pause.ts'), () => ({
  pause: async (milliseconds) => void vi.setSystemTime(Date.now() + milliseconds),
}));
afterEach(() => void vi.useRealTimers());

const { sandbox, brand, builder, chain, indexing } = await startWorld();
const indexed = await new Zerlin().init('testnet', { httpFetch: sandbox.httpFetch, blockchainProxy: { enable: true } });
const verifier = builder.readOnlyWallet().methods;
const shop = 'https://shop.example/offers?item=a%20b&proofLink=old#top';

async function certificateOfSomebody() {
  const owner = builder.fromRandomMnemonic();
  const { id, passphrase } = await brand.mint({ owner: owner.address as Address });
  return { owner, id, passphrase };
}

const eventLog = '/:chainId/contract/:address/:event';
const notFound = 'The registration of this proof was not found';
const formerAddress: Address = `0x${'11'.repeat(20)}`;

/** The node gives a former address for this read of the smart-asset contract. */
const stale =
  (read: string) =>
  (times = Infinity) => {
    const selector = toFunctionSelector(read);
    chain.front.fail('eth_call', ({ body }) => {
      const { method, params } = body as { method: string; params: [{ data: string }] };
      const isStale = params[0].data.startsWith(selector) && times-- > 0;
      return isStale ? pad(formerAddress) : chain.answer(method, params);
    });
  };
const staleKey = stale('tokenHashedAccess(uint256,uint256)');
const staleOwner = stale('ownerOf(uint256)');
const noReceipt = (times?: number) => chain.front.fail('eth_getTransactionReceipt', () => null, times);
const noEvent = (times?: number) => indexing.fail(eventLog, () => [], times);
const noBlock = (times?: number) => chain.front.fail('eth_getBlockByNumber', () => null, times);

describe('A proof link', () => {
  it.each([
    ['the chain', verifier],
    ['the indexing service', indexed.readOnlyWallet().methods],
  ])('is valid for 51870 blocks, checked through %s', async (_, { isCertificateProofValidFromLink }) => {
    const { owner, id } = await certificateOfSomebody();
    const { link } = await owner.methods.createCertificateProofLink(id, '');
    expect(link).toMatch(new RegExp(`/proof/${id},[a-z0-9]{12}$`));

    chain.blocksAhead = 51_870;
    const timestamp = expect.closeTo(Date.now(), -5) as number;
    const valid = { isTrue: true, code: 'proof.token.valid', message: 'proof is valid', timestamp };
    expect(await isCertificateProofValidFromLink(link)).toEqual(valid);
    expect(await isCertificateProofValidFromLink(encodeURIComponent(link))).toEqual(valid);

    chain.blocksAhead = 51_871;
    expect(await isCertificateProofValidFromLink(link)).toEqual({
      isTrue: false,
      code: 'proof.token.tooold',
      message: 'token proof is too old',
      timestamp: 0,
    });
  });

  it.each([
    [10_000, 4, 11],
    [1000, 7, 70],
  ])(
    'is valid although the node searches only %i blocks at once: by %i requests, an old one by %i',
    async (...test) => {
      const [limit, ...requests] = test;
      const { owner, id } = await certificateOfSomebody();
      const { link } = await owner.methods.createCertificateProofLink(id);
      chain.blocksAhead = 51_800;
      const newest = await chain.answer('eth_blockNumber', []);
      const check = async (isNew: boolean) => {
        chain.front.forget();
        chain.front.fail('eth_getLogs', ({ body }) => {
          const { method, params } = body as { method: string; params: [{ fromBlock: string; toBlock: string }] };
          const [{ fromBlock, toBlock }] = params;
          if (Number(toBlock) - Number(fromBlock) >= limit) throw new Error(`range exceeds limit of ${limit}`);
          const isLatest = isNew && toBlock === newest;
          return chain.answer(method, isLatest ? [{ ...params[0], fromBlock: '0x0', toBlock: 'latest' }] : params);
        });
        expect(await verifier.isCertificateProofValidFromLink(link)).toMatchObject({ isTrue: true });
        return chain.front.asked('eth_getLogs').length;
      };

      expect([await check(true), await check(false)]).toEqual(requests);
    },
  );

  it('has the time of its latest registration', async () => {
    const { owner, id } = await certificateOfSomebody();
    await owner.methods.createCertificateProofLink(id, 'abc123xyz789');
    const later = Math.floor(Date.now() / 1000) + 1000;
    await chain.setTime(later);
    await owner.methods.createCertificateProofLink(id, 'abc123xyz789');

    const verdict = await verifier.isCertificateProofValid(id, 'abc123xyz789');

    expect(verdict!.timestamp).toBeGreaterThanOrEqual(later * 1000);
    expect(verdict!.timestamp! % 1000).toBe(0);
  });

  it('is invalid after a newer proof, and after a transfer', async () => {
    const { owner, id } = await certificateOfSomebody();
    const first = await owner.methods.createCertificateProofLink(id);
    const second = await owner.methods.createCertificateProofLink(id);
    expect(await verifier.isCertificateProofValidFromLink(first.link)).toEqual({
      isTrue: false,
      code: 'proof.token.dontmatch',
      message: 'token proof does not match',
    });

    await owner.methods.transfer(id, brand.account.address);
    expect(await verifier.isCertificateProofValidFromLink(second.link)).toMatchObject({
      isTrue: false,
      code: 'proof.token.notowner',
      message: 'token proof is not the owner',
    });
  });

  it.each([
    ['key', staleKey, 'proof.token.dontmatch'],
    ['owner', staleOwner, 'proof.token.notowner'],
    ['transaction', noReceipt, notFound],
    ['event', noEvent, notFound],
    ['block', noBlock, expect.stringContaining('could not be found')],
  ])('is checked again while a server has not seen its latest %s', async (_lag, fallBehind, refusal) => {
    const { owner, id } = await certificateOfSomebody();
    const { link } = await owner.methods.createCertificateProofLink(id);
    const { isCertificateProofValidFromLink } = indexed.readOnlyWallet().methods;

    fallBehind(2);
    expect(await isCertificateProofValidFromLink(link)).toMatchObject({ isTrue: true });

    fallBehind();
    const verdict = await isCertificateProofValidFromLink(link).catch((error: Error) => ({ code: error.message }));
    expect(verdict!.code).toEqual(refusal);
  });

  it('is also judged by a node that searches few blocks, which may be behind', async () => {
    const { owner, id } = await certificateOfSomebody();
    const { link } = await owner.methods.createCertificateProofLink(id);
    let misses = 0;
    chain.front.fail('eth_getLogs', ({ body }) => {
      const { method, params } = body as { method: string; params: [{ fromBlock: string; toBlock: string }] };
      const [{ fromBlock, toBlock }] = params;
      if (Number(toBlock) - Number(fromBlock) > 51_870) throw new Error('This range is too large');
      return misses-- > 0 ? [] : chain.answer(method, params);
    });
    const check = () => verifier.isCertificateProofValidFromLink(link);

    misses = 2;
    expect(await check()).toMatchObject({ code: 'proof.token.valid' });
    noReceipt();
    await expect(check()).rejects.toThrow(notFound);
    chain.blocksAhead = 100_000;
    expect(await check()).toMatchObject({ code: 'proof.token.tooold' });
  });

  it('is checked again while the node refuses to search up to a block that only others have', async () => {
    const { owner, id } = await certificateOfSomebody();
    const { link } = await owner.methods.createCertificateProofLink(id);
    const refusal = 'block range extends beyond current head block';
    const check = () => verifier.isCertificateProofValidFromLink(link);

    chain.front.fail('eth_getLogs', new Error(refusal), 2);
    expect(await check()).toMatchObject({ isTrue: true });

    chain.front.fail('eth_getLogs', new Error(refusal));
    await expect(check()).rejects.toThrow(refusal);
  });

  it('of a former owner is not valid, whatever the indexing service says', async () => {
    const { owner: seller, id } = await certificateOfSomebody();
    const buyer = builder.fromRandomMnemonic();
    const { link } = await seller.methods.createCertificateProofLink(id);
    await seller.methods.transfer(id, buyer.address);
    const { receipt } = await buyer['services'].certificates.setPassphrase(id, 'a new claim', 1);
    const { isCertificateProofValidFromLink } = indexed.readOnlyWallet().methods;

    indexing.fail('/nft/:network/ownerOf/:id', () => seller.address);
    expect(await isCertificateProofValidFromLink(link)).toMatchObject({ code: 'proof.token.notowner' });

    const key = await chain.read('smartAsset', 'tokenHashedAccess', [id, 2]);
    const returnValues = { _tokenId: String(id), _encryptedTokenKey: key, _enable: true, _tokenType: '2' };
    const { transactionHash, blockNumber } = receipt;
    indexing.fail(eventLog, () => [{ returnValues, transactionHash, blockNumber }]);
    await expect(isCertificateProofValidFromLink(link)).rejects.toThrow(notFound);
  });

  it('can’t be made from the passphrase that claims the certificate', async () => {
    const { id, passphrase } = await brand.mint();

    expect(await verifier.isCertificateProofValid(id, passphrase)).toMatchObject({ code: 'proof.token.dontmatch' });
  });
});

it('An id that was only reserved can’t be proven to be owned, neither by a link nor by a token', async () => {
  const { methods, address } = builder.fromRandomMnemonic();
  await chain.send(brand.account.privateKey, 'store', 'reserveToken', [7003, address]);
  const { link } = await methods.createCertificateProofLink(7003);
  const token = await methods.createCertificateZerlinAccessToken(7003);

  expect(await verifier.isCertificateProofValidFromLink(link)).toMatchObject({ code: 'proof.token.notowner' });
  expect(await verifier.isCertificateProofValid(7003, '', token)).toMatchObject({ isTrue: false });
});

describe.each([
  ['proof', 'createCertificateProofLink'],
  ['request', 'createCertificateRequestOwnershipLink'],
] as const)('The passphrase of a %s', (purpose, createLink) => {
  const stranger = builder.readOnlyWallet().passphrases;
  const { isPassphraseReplaced } = stranger;

  it('is current for its owner until a newer one replaces it', async () => {
    const { owner, id } = await certificateOfSomebody();
    const [first, second] = [await owner.methods[createLink](id), await owner.methods[createLink](id)];
    const { isPassphraseCurrent } = owner.passphrases;

    expect(await isPassphraseCurrent(id, first.passphrase, purpose)).toBe(false);
    expect(await isPassphraseCurrent(id, second.passphrase, purpose)).toBe(true);
    expect(await stranger.isPassphraseCurrent(id, second.passphrase, purpose)).toBe(false);

    expect(await isPassphraseReplaced(id, first.passphrase, purpose)).toBe(true);
    expect(await isPassphraseReplaced(id, second.passphrase, purpose)).toBe(false);
    expect(await isPassphraseReplaced(id, 'made up', purpose)).toBe(false);
  });

  it('of a former owner is neither current nor replaced', async () => {
    const { owner: seller, id } = await certificateOfSomebody();
    const buyer = builder.fromRandomMnemonic();
    const { passphrase } = await seller.methods[createLink](id);
    await seller.methods.transfer(id, buyer.address);
    expect(await seller.passphrases.isPassphraseCurrent(id, passphrase, purpose)).toBe(false);

    await buyer.methods[createLink](id);
    expect(await isPassphraseReplaced(id, passphrase, purpose)).toBe(false);
  });

  it('is no verdict while the node can’t be asked, and asked for again while it lags', async () => {
    const { owner, id } = await certificateOfSomebody();
    const { passphrase } = await owner.methods[createLink](id);

    staleKey(2);
    expect(await owner.passphrases.isPassphraseCurrent(id, passphrase, purpose)).toBe(true);

    chain.front.fail('eth_call', 503);
    await expect(owner.passphrases.isPassphraseCurrent(id, passphrase, purpose)).rejects.toThrow();
    await expect(isPassphraseReplaced(id, passphrase, purpose)).rejects.toThrow();
  });
});

describe('An access token for a certificate', () => {
  const { isCertificateZerlinAccessTokenValid: isValid, isZerlinAccessTokenValid, isCertificateProofValid } = verifier;

  it('is valid on its own network, while its signer owns the certificate', async () => {
    const { owner, id } = await certificateOfSomebody();
    const sign = (chain?: string, subId = id) => owner['services'].jwt.sign({ sub: 'certificate', subId, chain });

    expect(await isValid(await sign('testnet'))).toBe(true);
    expect(await isValid(await sign())).toBe(true);
    expect(await isValid(await sign('mainnet'))).toBe(false);
    expect(await isZerlinAccessTokenValid(await sign('mainnet'))).toBe(true);
    expect(await isValid(await sign('testnet', 7002))).toBe(false);

    await owner.methods.transfer(id, brand.account.address);
    expect(await isValid(await sign('testnet'))).toBe(false);
  });

  it('is invalid with its id in another spelling, by which one certificate would pass for several', async () => {
    const number = 2 ** 60; // is written 1152921504606847000 as a number
    const id = String(BigInt(number));
    const owner = builder.fromRandomMnemonic();
    await brand.mint({ id: number, owner: owner.address as Address });
    const judge = async (subId: unknown) => {
      const token = await owner['services'].jwt.sign({ sub: 'certificate', subId: subId as string });
      const proof = await verifier.isAuthURL(`https://shop.example/?zerlinAccessToken=${encodeURIComponent(token)}`);
      return [await isValid(token), proof?.isTrue];
    };

    expect(await judge(id)).toEqual([true, true]);
    for (const other of [`0${id}`, `00${id}`, `0x${number.toString(16)}`, ` ${id}`, `+${id}`, [id], number])
      expect.soft(await judge(other), JSON.stringify(other)).toEqual([false, false]);
  });

  it('is checked again while the node has not seen the transfer, and not refused for a failure', async () => {
    const { owner, id } = await certificateOfSomebody();
    const token = await owner.methods.createCertificateZerlinAccessToken(id);

    staleOwner(2);
    expect(await isCertificateProofValid(id, '', token)).toMatchObject({ isTrue: true });

    chain.front.fail('eth_call', 503);
    await expect(isValid(token)).rejects.toThrow('HTTP request failed');
  });
});

describe('Another party’s URL', () => {
  it('carries a proof link in place of an earlier one', async () => {
    const { owner, id } = await certificateOfSomebody();

    const url = await owner.methods.createAuthURL({ type: 'proof', certificateId: id, url: shop });

    expect(url).toMatch(/^https:\/\/shop\.example\/offers\?item=a%20b&proofLink=https%3A%2F%2F[^&/]+#top$/);
    expect(await verifier.isAuthURL(url)).toMatchObject({ code: 'proof.token.valid' });
    expect(await verifier.isAuthURL(url.replace('#', '&zerlinAccessToken=nonsense#'))).toMatchObject({ isTrue: true });
  });

  it.each(['?', '?item=1&'])('is judged by the first of two proof links, after "%s"', async (start) => {
    const { owner, id } = await certificateOfSomebody();
    const { link } = await owner.methods.createCertificateProofLink(id);
    const [good, madeUp] = [link, `${link}x`].map((proof) => `proofLink=${encodeURIComponent(proof)}`);

    expect(await verifier.isAuthURL(`https://shop.example/${start}${madeUp}&${good}`)).toMatchObject({ isTrue: false });
    expect(await verifier.isAuthURL(`https://shop.example/${start}${good}&${madeUp}`)).toMatchObject({ isTrue: true });
  });

  it('carries a token, which costs no transaction', async () => {
    const { owner, id } = await certificateOfSomebody();
    chain.front.forget();

    const url = await owner.methods.createAuthURL({
      type: 'zerlinAccessToken',
      certificateId: String(id),
      url: 'https://shop.example/?back=/a?proofLink=none',
    });

    expect(chain.front.asked()).toEqual([]);
    const certificateId = String(id);
    expect(await verifier.isAuthURL(url)).toMatchObject({ isTrue: true, code: 'proof.token.valid', certificateId });

    const token = new URL(url).searchParams.get('zerlinAccessToken')!;
    expect(await verifier.isCertificateProofValid(id, undefined, token)).toMatchObject({
      isTrue: false,
      code: 'proof.token.dontmatch',
      message: 'token proof does not match or is expired',
      certificateId: id,
    });
  });

  it('is refused when it proves nothing', async () => {
    const url = 'https://shop.example/#proofLink=a';

    await expect(verifier.isAuthURL(url)).rejects.toThrow(`this is not a AuthUrl ${url}`);
    await expect(verifier.isAuthURL('shop.example?proofLink=a')).rejects.toThrow('Invalid URL');
    expect(() => verifier.createAuthURL({ type: 'other' as 'proof', certificateId: 1, url })).toThrow(
      'this type other is not supported',
    );
    expect(await verifier.isCertificateProofValid(1)).toBeUndefined();
  });
});
