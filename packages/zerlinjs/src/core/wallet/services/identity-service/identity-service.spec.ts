import { Service, startServer } from '@zerlin/sandbox/server';
import { toFunctionSelector } from 'viem';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { startWorld } from '../../../../../test/world.ts';
import { Zerlin } from '../../../zerlin/zerlin.ts';
import { MemoryStore } from '../simple-store/memory-store.ts';

const { sandbox, brand, chain, builder, indexing, issuer, schemas } = await startWorld();
const indexed = await new Zerlin().init('testnet', { httpFetch: sandbox.httpFetch, blockchainProxy: { enable: true } });
const { address, privateKey } = brand.account;
const newReader = () => builder.fromRandomMnemonic()['services'].identities;

afterEach(() => void vi.useRealTimers());

/** Replaces the node's answer to where an identity is published. */
function answerAddressURI(answer: () => Promise<unknown>): void {
  const selector = toFunctionSelector('addressURI(address)');
  chain.front.fail('eth_call', ({ body }) => {
    const { method, params } = body as { method: string; params: [{ data: string }] };
    return params[0].data.startsWith(selector) ? answer() : chain.answer(method, params);
  });
}

/** Submits an identity for validation, with an imprint that doesn't match the document. */
async function submitIdentity(document: object): Promise<void> {
  issuer.publish('/published/waiting.json', document);
  const url = `${sandbox.url}/sandbox/issuer/published/waiting.json`;
  await chain.send(privateKey, 'identity', 'updateInformations', [url, `0x${'12'.repeat(32)}`]);
}

describe('The identity of an issuer', () => {
  it('is its document, checked against the chain', async () => {
    const identity = await newReader().getSimpleIdentity(address);

    expect(identity).toMatchObject({ address, isAuthentic: true, isApproved: true, data: { name: 'Halden & Roe' } });
    expect(identity.imprint).toBe(await chain.read('identity', 'addressImprint', [address]));
    expect(await newReader().getIdentityByShortId(address.slice(0, 8))).toEqual(identity);

    const { account } = await sandbox.brand('testnet', 'unapproved');
    expect(await newReader().getSimpleIdentity(account.address)).toMatchObject({
      isAuthentic: true,
      isApproved: false,
    });
  });

  it('is fetched once, and shown to each reader in the reader’s language', async () => {
    const identities = newReader();
    const read = (languages?: string[]) =>
      identities.getIdentity({ address, query: { issuer: true, advanced: { languages } } });

    const [french, german, own] = await Promise.all([read(['fr']), read(['de-CH']), read()]);
    const later = await read(['fr']);

    expect(french.data!.description).toMatch(/^Montres/);
    expect(german.data!.description).toMatch(/^Uhren/);
    expect(own.data!.description).toMatch(/^Watches/);
    expect(later).toEqual(french);
    expect(issuer.asked('/published/*')).toHaveLength(1);
    expect(schemas.asked()).toHaveLength(1);
  });

  it('is empty and unchecked while it can’t be read, and that is not cached', async () => {
    const identities = newReader();
    const unread = { address, isAuthentic: false, isUnchecked: true, isApproved: true };

    issuer.fail('/published/*', 500, 1);
    expect(await identities.getSimpleIdentity(address)).toEqual(unread);
    const identity = await identities.getSimpleIdentity(address);
    expect(identity.isAuthentic).toBe(true);

    chain.front.fail('*', new Error('The node is out of order'));
    expect(await identities.getSimpleIdentity(address, { forceRefresh: true })).toEqual(unread);
    expect(await identities.getSimpleIdentity(address)).toEqual(identity);
  });

  it.each([
    ['the node', builder],
    ['the indexing service', indexed],
  ])('is none, and not unchecked, for an address of which %s knows no identity', async (_, wallets) => {
    const { address, methods } = wallets.fromRandomMnemonic();

    expect(await methods.getIdentity(address)).toEqual({ address, isAuthentic: false, isApproved: false });
  });

  describe('while the indexing service lists only a former one', () => {
    beforeEach(async () => {
      await indexing.stopAt(chain);
      await brand.renewIdentity();
    });
    const read = () => indexed.fromRandomMnemonic().methods.getIdentity(address);

    it('is the present one', async () => {
      expect(await read()).toMatchObject({ isAuthentic: true, data: { name: 'Halden & Roe' } });
    });

    it('is unchecked if the node can’t name the present one', async () => {
      answerAddressURI(() => Promise.reject(new Error('The node is out of order')));

      expect(await read()).toEqual({ address, isAuthentic: false, isUnchecked: true, isApproved: true });
    });
  });

  it('does not wait for the address that the chain names if the indexing service is up to date', async () => {
    answerAddressURI(() => new Promise(() => undefined));
    const { getIdentity } = indexed.fromRandomMnemonic().methods;
    const { address: formerOwner } = builder.fromRandomMnemonic();

    expect(await getIdentity(address)).toMatchObject({ isAuthentic: true });
    expect(await getIdentity(formerOwner)).toEqual({ address: formerOwner, isAuthentic: false, isApproved: false });
  });

  it('is read again once its document is right, also if an earlier version has cached the wrong one', async () => {
    const { identities, cache } = builder.fromRandomMnemonic()['services'];
    issuer.fail('/published/*', () => ({ ...brand.identity, name: 'Halden & Sons' }));
    const wrong = await identities.getSimpleIdentity(address);
    expect(wrong).toMatchObject({ data: { name: 'Halden & Sons' }, isAuthentic: false });
    expect(wrong.isUnchecked).toBeUndefined();
    await cache.set('identity/current', address, wrong);

    issuer.heal();

    expect(await identities.getSimpleIdentity(address)).toMatchObject({
      data: { name: 'Halden & Roe' },
      isAuthentic: true,
    });
  });

  it('is authentic though a CDN still has a former one at its address', async () => {
    issuer.fail('/published/*', ({ path, query }) => (query.size ? issuer.documentAt(path) : brand.products.bag));

    expect(await newReader().getSimpleIdentity(address)).toMatchObject({
      data: { name: 'Halden & Roe' },
      isAuthentic: true,
    });
  });

  it('is forged also if its server answers late, and the second question never', async () => {
    const silence = new Promise(() => undefined);
    issuer.fail('/published/*', ({ query }) => {
      vi.advanceTimersByTime(14_000);
      return query.size ? silence : { ...brand.identity, name: 'FORGED' };
    });
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const identity = newReader().getSimpleIdentity(address);

    expect(await identity).toMatchObject({ isAuthentic: false, data: { name: 'FORGED' } });
  });

  it('gives neither itself nor a product a mark if it is forged, though it names the server to ask', async () => {
    const server = await startServer();
    onTestFinished(() => server.stop());
    const forger = new Service().rpc('/', () => ({ ...brand.products.watch, name: 'FORGED' }));
    server.add('/forger', forger);
    issuer.fail('/published/*', () => ({ ...brand.identity, name: 'FORGED', rpcEndpoint: `${server.url}/forger` }), 2);
    const { id, passphrase } = await brand.mint();
    const { methods } = builder.fromRandomMnemonic();
    const read = () => methods.getCertificate(id, passphrase, { content: true, issuer: true });

    expect(await read()).toMatchObject({ content: { isAuthentic: false }, issuer: { isIdentityAuthentic: false } });
    expect(forger.asked('update.read')).toHaveLength(1);
    expect(JSON.stringify(forger.asked())).not.toContain(passphrase);
    expect(await read()).toMatchObject({ content: { isAuthentic: true }, issuer: { isIdentityAuthentic: true } });
  });

  it('is approved as the chain says now, or as it said last', async () => {
    const identities = newReader();
    const isApproved = async () => {
      vi.advanceTimersByTime(1000); // reads of one moment share an answer
      const { isApproved, isApprovalUnchecked } = await identities.getSimpleIdentity(address);
      return isApprovalUnchecked ? undefined : isApproved;
    };
    const setApproval = (name: string) => chain.send(chain.accounts.maker.privateKey, 'identity', name, [address]);
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });

    chain.front.fail('*', 500);
    expect(await isApproved()).toBeUndefined();
    chain.front.heal();
    expect(await isApproved()).toBe(true);
    await setApproval('removeAddressFromApprovedList');
    try {
      expect(await isApproved()).toBe(false);
      chain.front.fail('*', 500);
      expect(await isApproved()).toBe(false);
    } finally {
      chain.front.heal();
      await setApproval('addAddressToApprovedList');
    }
    expect(await isApproved()).toBe(true);
    chain.front.fail('*', 500);
    expect(await isApproved()).toBe(true);
  });

  it('is approved as the chain said last if that is wanted, without a wait for the node', async () => {
    const identities = newReader();
    const read = () => identities.getSimpleIdentity(address, { lastApproval: true });
    const known = await read();

    chain.front.fail('*', 'silent');

    expect(await read()).toEqual(known);
    expect(known).toMatchObject({ isAuthentic: true, isApproved: true });
  });

  it('is approved only by a new answer of the chain if no other is wanted', async () => {
    const identities = newReader();
    const read = () => identities.getSimpleIdentity(address, { lastApproval: false });
    expect(await read()).toMatchObject({ isApproved: true });

    chain.front.fail('*', 500);

    expect(await read()).toMatchObject({ isApproved: false, isApprovalUnchecked: true });
  });

  it('is known to be approved although only a content was read before the node went down', async () => {
    const { details, identities } = builder.fromRandomMnemonic()['services'];
    const { id: certificateId, passphrase } = await brand.mint();
    await details.getCertificateContent({ certificateId, passphrase });

    chain.front.fail('*', 500);

    expect(await identities.getSimpleIdentity(address)).toMatchObject({ isAuthentic: true, isApproved: true });
  });

  it('is asked for its approval once for a whole list', async () => {
    const identities = newReader();
    await identities.getSimpleIdentity(address);
    chain.front.forget();

    for (let read = 0; read < 100; read++) await identities.getSimpleIdentity(address);

    expect(chain.front.asked().length).toBeLessThan(5);
  });

  /** Each start of the wallet finds what the last one has cached. */
  async function newPhone() {
    const zerlin = new Zerlin();
    zerlin.setStore(new MemoryStore());
    const phone = await zerlin.init('testnet', { httpFetch: sandbox.httpFetch });
    const { privateKey: owner } = builder.fromRandomMnemonic();
    return () => phone.fromPrivateKey(owner!)['services'];
  }

  it('names the brand’s new server to a phone that has cached the former one', async () => {
    const start = await newPhone();
    await brand.renewIdentity({ rpcEndpoint: 'http://localhost:1' }); // nothing listens there
    await start().identities.getSimpleIdentity(address);
    await brand.renewIdentity();

    const { id: certificateId, passphrase } = await brand.mint();
    const { details } = start();
    const readContent = () => details.getCertificateContent({ certificateId, passphrase });

    expect(await readContent()).toMatchObject({ isAuthentic: false, isUnchecked: true });
    await vi.waitFor(async () => expect(await readContent()).toMatchObject({ isAuthentic: true }), 10_000);
  });

  it('replaces the cached one also if it could not be read at once', async () => {
    const start = await newPhone();
    const { imprint } = await start().identities.getSimpleIdentity(address);
    await brand.renewIdentity();
    const { identities } = start();

    issuer.fail('/published/*', 500);
    expect(await identities.getSimpleIdentity(address)).toMatchObject({ isAuthentic: true, imprint });
    await expect.poll(() => issuer.asked('/published/*')).toHaveLength(2);
    issuer.heal();

    await vi.waitFor(async () =>
      expect((await identities.getSimpleIdentity(address)).imprint).toBe(
        await chain.read('identity', 'addressImprint', [address]),
      ),
    );
  });

  it('stays cached when a refresh gets an outdated document', async () => {
    const identities = newReader();
    const identity = await identities.getSimpleIdentity(address);

    issuer.fail('/published/*', () => ({ ...identity.data, name: 'Halden & Sons' }));
    await identities.getSimpleIdentity(address, { forceRefresh: true });

    expect(await identities.getSimpleIdentity(address)).toEqual(identity);
  });

  it('is the one that waits for validation if asked for, else the current one', async () => {
    const waitingIdentity = true;
    const current = await newReader().getSimpleIdentity(address);
    expect(await newReader().getSimpleIdentity(address, { waitingIdentity })).toEqual(current);

    await submitIdentity({ ...current.data, name: 'Roe & Halden', socialmedia: [] });
    const waiting = await newReader().getSimpleIdentity(address, { waitingIdentity });

    expect(waiting).toMatchObject({ data: { name: 'Roe & Halden' }, isAuthentic: false, isApproved: true });
    expect(waiting.data).not.toHaveProperty('socialmedia');
    expect(await newReader().getSimpleIdentity(address)).toEqual(current);

    issuer.fail('/published/*', 500, 1);
    expect(await newReader().getSimpleIdentity(address, { waitingIdentity })).toEqual(current);
    expect(console.warn).toHaveBeenLastCalledWith(`# ${address} # does not have waiting identity uri or identity`);
  });
});

it('New contents go to the given server, else the configured one, else that of the certificate’s issuer', async () => {
  const { id } = await brand.mint();
  const { privacyGateway, configuration } = builder.readOnlyWallet()['services'];
  const find = privacyGateway.getZerlinPrivacyURLORFallback;

  await expect(find()).rejects.toThrow('You need to specify an Zerlin Privacy Gateway URL');
  expect(await find('', id)).toBe(`${sandbox.url}/sandbox/issuer/testnet`);
  const defaultZerlinPrivacyGateway = 'https://gateway.example';
  configuration.zerlinConfiguration = { ...configuration.zerlinConfiguration, defaultZerlinPrivacyGateway };
  expect(await find('', id)).toBe(defaultZerlinPrivacyGateway);
  expect(await find('https://given.example', id)).toBe('https://given.example');
});
