import type { Address } from 'viem';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { startWorld } from '../../../../../test/world.ts';
import { Zerlin } from '../../../zerlin/zerlin.ts';

const { sandbox, brand, builder, issuer, chain, schemas } = await startWorld();
const brandWallet = builder.fromPrivateKey(brand.account.privateKey);
const indexed = await new Zerlin().init('testnet', { httpFetch: sandbox.httpFetch, blockchainProxy: { enable: true } });
const newWallet = (wallets = builder) => {
  const wallet = wallets.fromRandomMnemonic();
  return { address: wallet.address as Address, ...wallet['services'].certificates };
};
const everything = {
  content: true,
  owner: true,
  issuer: true,
  messageSenders: true,
  isRequestable: true,
  events: true,
  zerlinEvents: true,
  recover: true,
};

describe('A certificate', () => {
  it('comes with all that was asked for', async () => {
    const { id, passphrase } = await brand.mint();
    const eventId = await brand.event({ id, passphrase, link: '' });
    const { address } = brand.account;

    const certificate = await newWallet().getCertificate(id, passphrase, everything);

    expect(certificate).toMatchObject({
      certificateId: id,
      content: { isAuthentic: true },
      issuer: { isIdentityAuthentic: true, isIdentityVerified: true, identity: { address } },
      owner: { address: address.toLowerCase(), isOwner: false },
      messageSenders: { [address]: true },
      isRequestable: true,
      recover: { isRecoverable: true },
      events: {
        transfer: [{ returnValues: { _to: address }, identity: { isApproved: true } }],
        zerlinEvents: [{ zerlinEventId: String(eventId), pending: true, content: { isAuthentic: true } }],
      },
    });
    expect(certificate.recover!.timestamp).toBeGreaterThan(Date.now());
  });

  it('is read again only for the parts that may have changed', async () => {
    const { id, passphrase } = await brand.mint();
    const { getCertificate } = newWallet();
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }); // reads of one moment share an approval
    onTestFinished(() => void vi.useRealTimers());
    const first = await getCertificate(id, passphrase, everything);
    await sandbox.calm();

    expect(await getCertificate(id, passphrase, everything)).toEqual(first);
    expect([...issuer.asked(), ...schemas.asked()]).toEqual([]);
    // Owner, message authorization, request key, recovery date, and the two event lists.
    expect(chain.front.asked('eth_call')).toHaveLength(6);
  });

  it('can be claimed although one request for its key is lost, and says nothing of that if all are', async () => {
    const { id, passphrase } = await brand.mint();
    const { getCertificate, requestCertificateOwnershipWithPassphrase: claim } = newWallet();

    chain.front.fail('eth_call', 500, 1);
    expect(await getCertificate(id, passphrase, { isRequestable: true })).toMatchObject({ isRequestable: true });

    chain.front.fail('eth_call', new Error('The node is out of order'));
    expect(await getCertificate(id, passphrase, { isRequestable: true })).toEqual({ certificateId: id });
    await expect(claim(id, passphrase)).rejects.toThrow('The node is out of order');
  });

  it('has a whole history or none', async () => {
    const { id, passphrase } = await brand.mint();
    const { getCertificate } = newWallet();
    chain.front.fail('eth_getLogs', 500); // the issuer's events are none, and need no log

    expect(await getCertificate(id, passphrase, { events: true, zerlinEvents: true })).not.toHaveProperty('events');
  });

  it('is read with a token as with a passphrase', async () => {
    const { id } = await brand.mint();
    const token = await brandWallet['services'].accessTokenCreator.createCertificateZerlinAccessToken(id);
    const { getCertificateFromLink, getCertificateFromZerlinAccessToken } = newWallet();

    expect(await getCertificateFromLink(token)).toMatchObject({
      content: { isAuthentic: true },
      isRequestable: false,
      events: {},
    });
    expect(await getCertificateFromZerlinAccessToken(token, { content: true })).toMatchObject({
      content: { isAuthentic: true },
    });
    expect(await getCertificateFromZerlinAccessToken(token)).toEqual({ certificateId: id });
    expect(() => getCertificateFromLink('https://elsewhere.example/1,p')).toThrow('You are not in the right chain');
  });

  it('is not read with a token of its owner that is not for it', async () => {
    const { id } = await brand.mint();
    const other = await brand.mint();
    const { createCertificateZerlinAccessToken: tokenFor, createWalletAccessToken } =
      brandWallet['services'].accessTokenCreator;
    const read = async (token: string) => (await newWallet().getCertificate(id, token, { content: true })).content;

    expect(await read(await tokenFor(id))).toMatchObject({ isAuthentic: true });
    for (const token of [await tokenFor(-1), await tokenFor(other.id), await createWalletAccessToken()]) {
      expect(await read(token)).toMatchObject({ isRefused: true });
    }
  });

  it('is read by its owner also with a code that has been used', async () => {
    const owner = newWallet();
    const { id } = await brand.mint({ owner: owner.address });
    const read = async ({ getCertificate }: typeof owner) =>
      (await getCertificate(id, 'used', { content: true })).content;

    expect(await read(owner)).toMatchObject({ isAuthentic: true });
    expect(await read(newWallet())).toMatchObject({ isRefused: true });
  });

  it('is refused to a stranger with such a code also while the node is silent', async () => {
    const { id } = await brand.mint();
    const { getCertificate } = newWallet();
    await getCertificate(id, undefined, { issuer: true });
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    onTestFinished(() => void vi.useRealTimers());
    issuer.fail('*', () => {
      chain.front.forget();
      chain.front.fail('eth_call', 'silent');
      throw new Error('refused');
    });

    const reading = getCertificate(id, 'used', { content: true });
    await expect.poll(() => chain.front.asked('eth_call')).toHaveLength(1);
    vi.advanceTimersByTime(12_000);

    expect((await reading).content).toMatchObject({ isRefused: true });
  });

  it('that does not exist has no owner, and reading it does not throw', async () => {
    const { getCertificate, ownerOf } = newWallet();

    expect(await getCertificate(7001)).not.toHaveProperty('owner');
    expect(await ownerOf(7001)).toEqual({ address: undefined, hasOwner: false, isOwner: false });
  });
});

describe('The certificates of a wallet', () => {
  it.each([
    ['the chain', builder],
    ['the indexing service', indexed],
  ])('come from %s latest first, and by their issuers', async (_, wallets) => {
    const { address, getMyCertificates, getMyCertificatesGroupByIssuer, getMyCertificateIds } = newWallet(wallets);
    const first = await brand.mint({ owner: address });
    const second = await brand.mint({ owner: address });

    const mine = await getMyCertificates({ owner: true });
    expect(mine.map(({ certificateId }) => Number(certificateId))).toEqual([second.id, first.id]);
    expect(mine.every(({ owner }) => owner?.isOwner)).toBe(true);

    const third = await brand.mint({ owner: address });
    expect(await getMyCertificateIds()).toHaveLength(2);
    expect(await getMyCertificateIds(true)).toHaveLength(3);
    const groups = await getMyCertificatesGroupByIssuer({ issuer: true });
    expect([...groups.keys()]).toEqual([brand.account.address]);
    expect(Number(groups.get(brand.account.address)![0]!.certificateId)).toBe(third.id);
  });

  it('are without an id that a stranger has reserved in its name', async () => {
    const { address, getMyCertificates, getMyCertificatesGroupByIssuer } = newWallet();
    const { id } = await brand.mint({ owner: address });
    await chain.send(brand.account.privateKey, 'store', 'reserveToken', [7002, address]);

    expect(await getMyCertificates({ issuer: true })).toMatchObject([{ certificateId: String(id) }]);
    expect([...(await getMyCertificatesGroupByIssuer()).keys()]).toEqual([brand.account.address]);
  });

  it('are empty for a read-only wallet, without a request', async () => {
    const { certificates } = builder.readOnlyWallet()['services'];

    expect(await certificates.getMyCertificates()).toEqual([]);
    expect(chain.front.asked()).toEqual([]);
  });
});

it('A wallet blocks and unblocks a sender of messages for a certificate', async () => {
  const { wallet, authorizations } = builder.fromRandomMnemonic()['services'];
  const { getMessageSenders, setMessageAuthorizationFor } = authorizations;
  const { id: certificateId } = await brand.mint({ owner: wallet.address as Address });
  const sender = brand.account.address;

  expect(await getMessageSenders({ certificateId })).toEqual({ [sender]: true });
  await setMessageAuthorizationFor(certificateId, sender, false);
  expect(await getMessageSenders({ certificateId })).toEqual({ [sender]: false });
  await setMessageAuthorizationFor(certificateId, sender, true);
  expect(await getMessageSenders({ certificateId })).toEqual({ [sender]: true });
});
