import { describe, expect, it } from 'vitest';
import { startWorld } from '../../../../../test/world.ts';
import type { CertificateCreationData } from '../../../../models/certificate.ts';
import { Zerlin } from '../../../zerlin/zerlin.ts';
import { partiesOnChain } from './issuer-on-chain.ts';

const { sandbox, brand, builder, issuer, chain } = await startWorld();
const issuingWallet = builder.fromPrivateKey(brand.account.privateKey);
const { certificates } = issuingWallet['services'];
const { methods } = issuingWallet;
await methods.approveStore();
const { watch: content } = brand.products;
const gateway = `${sandbox.url}/sandbox/issuer/testnet`;
const hash = `0x${'ab'.repeat(32)}`;
const imprintOf = (id: number | string) => chain.read('smartAsset', 'tokenImprint', [id]);
const noId = { code: 'certificate.id', isTrue: false };

describe('A new certificate', () => {
  it('needs no more than its content', async () => {
    const before = Math.floor(Date.now() / 1000);

    const prepared = await certificates.prepareHydrateToken({ content, tokenRecoveryTimestamp: 0 });

    expect(prepared.passphrase).toMatch(/^[a-z0-9]{12}$/);
    expect(prepared).toMatchObject({
      encryptedInitialKey: builder.fromPassPhrase(prepared.passphrase).address,
      sameRequestOwnershipPassphrase: true,
    });
    expect(prepared.tokenRecoveryTimestamp - before - 5 * 365 * 24 * 60 * 60).toBeOneOf([0, 1, 2]);

    const chosen = { certificateId: 8000, passphrase: 'on the card', tokenRecoveryTimestamp: 2_000_000_000 };
    expect(await certificates.prepareHydrateToken({ content, ...chosen })).toMatchObject(chosen);
  });

  it('has the imprint of its content, whatever its issuer says, and its link claims it', async () => {
    const { certificateId, passphrase, deepLink, receipt } = await methods.createCertificate({ content, hash });

    expect(console.warn).toHaveBeenCalledWith('you should choose between hash and certificate');
    expect(await imprintOf(certificateId)).toMatch(/^0x(?!abab)/);
    expect(deepLink.link).toMatch(new RegExp(`/${certificateId},${passphrase}$`));
    expect(receipt.status).toBe(true);
    expect(await methods.isCertificateOwnershipRequestable(certificateId, passphrase)).toMatchObject({ isTrue: true });
  });

  it('can have a passphrase that only reads', async () => {
    const { certificateId, passphrase } = await methods.createCertificate({
      hash,
      sameRequestOwnershipPassphrase: false,
    });

    expect(await methods.isCertificateOwnershipRequestable(certificateId, passphrase)).toMatchObject({ isTrue: false });
  });

  it('takes an id that the wallet has reserved, once', async () => {
    const { certificateId } = await methods.reserveCertificateId();
    const other = builder.fromRandomMnemonic().methods;

    await expect(methods.reserveCertificateId(certificateId)).rejects.toThrow(
      `Certificate id (${certificateId}) is not available`,
    );
    await expect(other.createCertificate({ certificateId, hash })).rejects.toContainEqual(
      expect.objectContaining(noId),
    );
    const ownerOf = async () => (await other.getCertificate(certificateId, '', { issuer: true, owner: true })).owner;
    expect(await ownerOf()).toBeUndefined(); // not yet a certificate
    expect(await methods.createCertificate({ certificateId, hash })).toMatchObject({ certificateId });
    expect(await ownerOf()).toMatchObject({ address: issuingWallet.address.toLowerCase() });
    await expect(methods.createCertificate({ certificateId, hash })).rejects.toMatchObject([noId]);
  });

  it('has an issuer, unlike an id that is only reserved, and one request asks about both', async () => {
    const friend = builder.fromRandomMnemonic().address;
    const { certificateId: reserved } = await methods.reserveCertificateId(undefined, friend);
    const { certificateId: issued } = await methods.createCertificate({ hash });
    const owner = issuingWallet.address.toLowerCase();
    const ask = () => Promise.all([reserved, issued, 9_999].map((id) => partiesOnChain(issuingWallet, id)));
    const expected = [
      { owner: friend.toLowerCase(), issuer: '' },
      { owner, issuer: owner },
      { owner: '', issuer: '' },
    ];

    chain.front.forget();
    expect(await ask()).toEqual(expected);
    expect(chain.front.asked('eth_call')).toHaveLength(1);

    for (const refusal of ['The code is too long', 'VM execution error.']) {
      chain.front.fail('eth_call', new Error(refusal), 1);
      expect(await ask()).toEqual(expected);
    }

    chain.front.fail('eth_call', 500);
    await expect(ask()).rejects.toThrow();
    chain.front.heal();
  });

  // The sandbox's contracts of version 1 revert for an id without an issuer, and those of version 2 answer zero.
  it.each(['testnet', 'zerlintestnet'] as const)(
    'has an issuer as soon as its reserved id gets one (%s)',
    async (on) => {
      const builder = await new Zerlin().init(on, { httpFetch: sandbox.httpFetch });
      const issuingWallet = builder.fromPrivateKey((await sandbox.brand(on)).account.privateKey);
      const { address, methods } = issuingWallet;
      await methods.approveStore();
      const { certificateId } = await methods.reserveCertificateId();
      const read = () => methods.getCertificate(certificateId, '', { issuer: true, owner: true });
      const owner = address.toLowerCase();

      expect(await partiesOnChain(issuingWallet, certificateId)).toEqual({ owner, issuer: '' });
      expect(await read()).toEqual({ certificateId });
      const owned = await methods.getMyCertificates({ owner: true });
      expect(owned.map((certificate) => certificate.certificateId)).not.toContain(certificateId);
      await methods.createCertificate({ certificateId, hash });

      expect(await partiesOnChain(issuingWallet, certificateId)).toEqual({ owner, issuer: owner });
      expect(await read()).toMatchObject({ owner: { isOwner: true }, issuer: { identity: { address } } });
    },
  );

  it('is not taken for a reserved id where some nodes don’t know it yet', async () => {
    const before = await issuingWallet.web3.getBlockNumber();
    const { certificateId } = await methods.createCertificate({ hash });
    chain.front.forget();
    chain.front.fail('eth_call', ({ body }) => {
      const { method, params } = body as { method: string; params: unknown[] };
      const isBehind = chain.front.asked('eth_call').length % 2 === 0;
      return chain.answer(method, isBehind ? [params[0], `0x${before.toString(16)}`] : params);
    });

    const ask = () => partiesOnChain(issuingWallet, certificateId);
    const answers = await Promise.all(Array.from({ length: 100 }, ask));

    expect(chain.front.asked('eth_call')).toHaveLength(4);
    expect(new Set(answers.map(({ issuer }) => issuer)).size).toBe(2);
    expect(answers.filter(({ owner, issuer }) => owner && !issuer)).toEqual([]);
  });

  it('without content and imprint fails with a list of diagnosis records', async () => {
    await expect(methods.createCertificate({})).rejects.toMatchObject([{ code: 'error.unknown' }]);
    expect(console.warn).toHaveBeenCalledWith('you should pass at least on parameter');
  });

  it('whose content could not be stored is not lost: the failure holds its passphrase', async () => {
    issuer.fail('certificate.create', new Error('The disk is full'), 1);

    const failure = await methods.createAndStoreCertificate({ content }, gateway).catch((error: unknown) => error);

    expect(failure).toMatchObject({ message: expect.stringContaining('The disk is full') as string });
    const { certificateId, passphrase } = (failure as { written: { certificateId: number; passphrase: string } })
      .written;
    await methods.storeContentInRPCServer(certificateId, content, gateway);
    const read = await builder
      .fromRandomMnemonic()
      .methods.getCertificate(certificateId, passphrase, { content: true });
    expect(read.content?.isAuthentic).toBe(true);
  });

  it('is not stored without a gateway URL', async () => {
    await expect(methods.storeContentInRPCServer(1, content)).rejects.toThrow(
      'You need to specify an Zerlin Privacy Gateway URL',
    );
    expect(issuer.asked()).toEqual([]);
  });
});

it('Of two updates at once the later one counts, also if the brand learns of the first one’s receipt last', async () => {
  const { id, passphrase } = await brand.mint();
  const update = (name: string) =>
    methods.updateAndStoreCertificate({ certificateId: id, content: { ...content, name } }, gateway);
  let [firstHash, unanswered] = ['', 4];
  chain.front.fail('eth_getTransactionReceipt', ({ body }) => {
    const { method, params } = body as { method: string; params: [string] };
    firstHash ||= params[0];
    return params[0] === firstHash && unanswered-- > 0 ? null : chain.answer(method, params);
  });

  await Promise.all([update('First'), update('Second')]);

  const read = await builder.fromRandomMnemonic().methods.getCertificate(id, passphrase, { content: true });
  expect(read.content).toMatchObject({ isAuthentic: true, data: { name: 'Second' } });
});

it('An update replaces the imprint and the content, and the passphrase still reads it', async () => {
  const { id, passphrase } = await brand.mint();

  await methods.updateAndStoreCertificate({ certificateId: id, content: { ...content, name: 'Serviced' } }, gateway);

  const read = await builder.fromRandomMnemonic().methods.getCertificate(id, passphrase, { content: true });
  expect(read.content).toMatchObject({ isAuthentic: true, data: { name: 'Serviced' } });
  expect(issuer.asked('update.create')).toHaveLength(1);
});

it.each<[string, (certificateId: number) => Promise<unknown>]>([
  ['A new certificate', () => methods.createAndStoreCertificate({ content })],
  ['An update', (certificateId) => methods.updateAndStoreCertificate({ certificateId, content })],
  ['A message', (certificateId) => methods.createAndStoreMessage({ certificateId, content })],
  ['An event', (certificateId) => methods.createAndStoreZerlinEvent({ certificateId, content })],
])('%s is not sent to the chain while nobody knows where its content goes', async (_, createAndStore) => {
  const { id } = await brand.mint();
  issuer.fail('/published/*', () => ({ ...brand.identity, rpcEndpoint: undefined }));
  chain.front.forget();

  await expect(createAndStore(id)).rejects.toThrow('You need to specify an Zerlin Privacy Gateway URL');

  expect(chain.front.asked('eth_sendRawTransaction')).toEqual([]);
});

describe('A batch of certificates', () => {
  it('is sent without those that can’t be made, and names them', async () => {
    const { id: taken } = await brand.mint();
    const batch: (CertificateCreationData | undefined)[] = [
      { certificateId: 8001, hash },
      { certificateId: taken, hash },
      undefined,
      { certificateId: 8002, content },
      {},
    ];

    const failure = await methods.createCertificatesBatch(batch).catch((error: unknown) => String(error));

    expect(failure).toContain(`${taken}: Certificate id (${taken}) is not available`);
    expect(failure).toContain('entry 5: ');
    expect(failure).not.toMatch(/\b800[12]\b/);
    expect(await imprintOf(8001)).toBe(hash);
    expect(await imprintOf(8002)).not.toMatch(/^0x0*$/);
  });

  it('is created as a whole when nothing is wrong', async () => {
    expect(await methods.createCertificatesBatch([{ hash }, { hash }])).toBe('Everything is awesome');
  });

  it('tells only of its own, though another batch is created at the same time', async () => {
    const taken = { certificateId: 8006, hash };
    const batches = [[{ hash }], [taken, taken]].map((batch) => methods.createCertificatesBatch(batch));
    const outcomes = await Promise.allSettled(batches);

    expect(outcomes.map(({ status }) => status)).toEqual(['fulfilled', 'rejected']);
  });

  it('that could not be sent is not sent with the next one', async () => {
    const batch = [{ certificateId: 8007, hash }];
    chain.front.fail('eth_getTransactionCount', 500, 1);
    await expect(methods.createCertificatesBatch(batch)).rejects.toThrow('request failed');
    chain.front.forget();

    expect(await methods.createCertificatesBatch(batch)).toBe('Everything is awesome');
    expect(chain.front.asked('eth_sendRawTransaction')).toHaveLength(1);
  });
});
