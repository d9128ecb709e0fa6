import type { Address } from 'viem';
import { describe, expect, it } from 'vitest';
import { startWorld } from '../../../../../test/world.ts';
import { Zerlin } from '../../../zerlin/zerlin.ts';

const { sandbox, brand, builder, chain } = await startWorld();
const indexed = await new Zerlin().init('testnet', { httpFetch: sandbox.httpFetch, blockchainProxy: { enable: true } });
const verifier = builder.readOnlyWallet().methods;
const shop = 'https://shop.example/offers?item=a%20b&proofLink=old#top';

async function certificateOfSomebody() {
  const owner = builder.fromRandomMnemonic();
  const { id, passphrase } = await brand.mint({ owner: owner.address as Address });
  return { owner, id, passphrase };
}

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

  it('is invalid when the node can’t find its transaction', async () => {
    const { owner, id } = await certificateOfSomebody();
    const { link } = await owner.methods.createCertificateProofLink(id);
    chain.front.fail('eth_getTransactionByHash', () => null);

    expect(await verifier.isCertificateProofValidFromLink(link)).toMatchObject({ code: 'proof.token.notowner' });
  });

  it('can’t be made from the passphrase that claims the certificate', async () => {
    const { id, passphrase } = await brand.mint();

    expect(await verifier.isCertificateProofValid(id, passphrase)).toMatchObject({ code: 'proof.token.dontmatch' });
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
