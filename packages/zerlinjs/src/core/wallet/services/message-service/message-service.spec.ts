import { encodeFunctionData, parseAbi, type Address } from 'viem';
import { describe, expect, it } from 'vitest';
import { startWorld } from '../../../../../test/world.ts';
import { Zerlin } from '../../../zerlin/zerlin.ts';

const { sandbox, brand, builder, issuer, chain } = await startWorld();
const { methods } = builder.fromPrivateKey(brand.account.privateKey);
await methods.approveStore();
const gateway = `${sandbox.url}/sandbox/issuer/testnet`;
const issuerOf = parseAbi(['function issuerOf(uint256) view returns (address)']);
const asked = () => [...issuer.asked(), ...chain.front.asked()].map(({ name }) => name);

async function receiverOf(count: number) {
  const wallet = builder.fromRandomMnemonic();
  const certificate = await brand.mint({ owner: wallet.address as Address });
  const ids: number[] = [];
  for (let sent = 0; sent < count; sent++) ids.push(await brand.send(certificate));
  return { wallet, certificate, ids, ...wallet.methods };
}

describe('A message', () => {
  it('is cached, and still comes in every language', async () => {
    const { getMessage, ids, certificate, wallet } = await receiverOf(1);
    const read = (...languages: string[]) => getMessage({ messageId: ids[0]!, query: { advanced: { languages } } });

    const french = await read('fr-CH');
    await sandbox.calm();
    const [english, untranslated] = [await read('en'), await getMessage({ messageId: ids[0]! })];

    expect(asked()).toEqual([]);
    expect(french).toMatchObject({
      certificateId: String(certificate.id),
      from: brand.account.address,
      to: wallet.address,
      issuer: { isIdentityAuthentic: true, isIdentityVerified: true },
      content: { isAuthentic: true },
      isRead: false,
    });
    expect(french.timestamp % 1000).toBe(0);
    expect(french.timestamp).toBeGreaterThan(Date.UTC(2020));
    const titles = [french, english, untranslated].map(({ content }) => content!.data!['title']);
    expect(titles[0]).not.toBe(titles[1]);
    expect(titles[2]).toBe(titles[1]);
  });

  it('that can’t be read is undefined in the list, and is retried next time', async () => {
    const { getMyMessages, ids } = await receiverOf(3);
    issuer.fail('message.read', 500, 1);

    const messages = await getMyMessages();

    expect(messages).toHaveLength(3);
    expect(messages.filter((message) => !message)).toHaveLength(1);
    expect((await getMyMessages()).map((message) => Number(message!.messageId))).toEqual(ids);
  });

  it('fails while the node can’t name its issuer, and leaves the others in the list', async () => {
    const { wallet, getMessage, getMyMessages } = await receiverOf(1);
    const other = await brand.mint({ owner: wallet.address as Address });
    const messageId = await brand.send(other);
    const question = encodeFunctionData({ abi: issuerOf, args: [BigInt(other.id)] });
    chain.front.fail('eth_call', ({ body }) => {
      const { method, params } = body as { method: string; params: [{ data: string }] };
      if (params[0].data === question) throw new Error('The node is out of order');
      return chain.answer(method, params);
    });

    await expect(getMessage({ messageId })).rejects.toThrow('The node is out of order');
    expect(await getMyMessages()).toMatchObject([{ content: { isAuthentic: true } }, undefined]);

    chain.front.heal();
    expect(await getMessage({ messageId })).toMatchObject({ content: { isAuthentic: true } });
  });

  it.each([
    ['the server has none', () => issuer.fail('message.read', () => null)],
    ['the server has no proper document', () => issuer.fail('message.read', () => ({ title: 'Welcome' }))],
    ['the brand’s identity can’t be had', () => issuer.fail('/published/*', 500)],
  ])('comes without content while %s, and with it afterwards', async (_, fail) => {
    const { getMessage, markAsRead, ids } = await receiverOf(1);
    const messageId = ids[0]!;

    fail();
    expect(await getMessage({ messageId })).toMatchObject({ content: undefined, isRead: false });
    await markAsRead(messageId);

    await sandbox.calm();
    expect(await getMessage({ messageId })).toMatchObject({ content: { isAuthentic: true }, isRead: true });
  });

  it('is read again after a wrong reply, and also if an earlier version has cached that', async () => {
    const { wallet, getMessage, ids } = await receiverOf(1);
    const messageId = ids[0]!;
    issuer.fail('message.read', () => brand.products.watch, 1);
    const wrong = await getMessage({ messageId });
    expect(wrong).toMatchObject({ content: { isAuthentic: false } });

    await wallet['services'].cache.set('messages', messageId, wrong);

    expect(await getMessage({ messageId })).toMatchObject({ content: { isAuthentic: true } });
  });

  it('keeps its content when the server has lost it', async () => {
    const { getMessage, markAsRead, ids } = await receiverOf(1);
    const messageId = ids[0]!;
    await getMessage({ messageId });
    issuer.fail('message.read', () => null);

    await markAsRead(messageId);

    expect(await getMessage({ messageId })).toMatchObject({ content: { isAuthentic: true }, isRead: true });
  });

  it('is marked as read at once for its reader, then on the chain, then never again', async () => {
    const { getMessage, isMessageRead, markAsRead, ids } = await receiverOf(1);
    const messageId = ids[0]!;
    let whileSending: boolean | undefined;
    chain.front.fail(
      'eth_sendRawTransaction',
      async ({ body }) => {
        whileSending = (await getMessage({ messageId })).isRead;
        const { method, params } = body as { method: string; params: unknown[] };
        return chain.answer(method, params);
      },
      1,
    );

    expect(await markAsRead(messageId)).toEqual({
      isTrue: true,
      code: 'message.markasread',
      message: 'message was mark as read',
    });
    expect([whileSending, await isMessageRead(messageId)]).toEqual([true, true]);

    chain.front.forget();
    expect(await markAsRead(messageId)).toEqual({
      isTrue: false,
      code: 'message.markasread',
      message: 'message was already mark as read or cant be mark as read',
    });
    expect(chain.front.asked('eth_sendRawTransaction')).toEqual([]);
  });

  it.each([
    ['the issuer’s server is down', () => issuer.fail('message.read', 500)],
    [
      'the issuer’s server goes down while it is sent',
      () =>
        chain.front.fail(
          'eth_sendRawTransaction',
          ({ body }) => {
            issuer.fail('message.read', 500);
            const { method, params } = body as { method: string; params: unknown[] };
            return chain.answer(method, params);
          },
          1,
        ),
    ],
  ])('gets its read receipt though %s', async (_, fail) => {
    const { isMessageRead, markAsRead, ids } = await receiverOf(1);
    fail();

    expect(await markAsRead(ids[0]!)).toMatchObject({ isTrue: true });
    expect(await isMessageRead(ids[0]!)).toBe(true);
  });

  it('is marked as read without reading its content again', async () => {
    const { getMessage, markAsRead, ids } = await receiverOf(1);
    await getMessage({ messageId: ids[0]! });
    issuer.forget();

    await markAsRead(ids[0]!);
    await markAsRead(ids[0]!);

    expect(issuer.asked()).toEqual([]);
  });

  it('stays read while the indexing service has not noticed', async () => {
    const { wallet, ids } = await receiverOf(1);
    const indexed = await new Zerlin().init('testnet', {
      httpFetch: async (url, config) => (url.includes('/MessageRead?') ? [] : sandbox.httpFetch(url, config)),
      blockchainProxy: { enable: true },
    });
    const { markAsRead, getMyMessages } = indexed.fromPrivateKey(wallet.privateKey!).methods;
    expect(await getMyMessages()).toMatchObject([{ messageId: ids[0], isRead: false }]);

    await markAsRead(ids[0]!);

    expect(await getMyMessages()).toMatchObject([{ isRead: true }]);
  });
});

describe('An issuer', () => {
  const content = { ...brand.products.watch, tags: [] };

  it('can’t use an id twice', async () => {
    const { certificate, ids } = await receiverOf(1);
    const message = { certificateId: certificate.id, messageId: ids[0]!, content };

    await expect(methods.createMessage(message)).rejects.toThrow(`Message id (${ids[0]}) is not available`);
    const zerlinEventId = await brand.event(certificate);
    await expect(methods.createZerlinEvent({ ...message, zerlinEventId })).rejects.toThrow(
      `Zerlin Event id (${zerlinEventId}) is not available`,
    );
  });

  it('needs a gateway URL for messages, while events default to the issuer’s server', async () => {
    const { certificate, getMyMessages } = await receiverOf(0);
    const certificateId = certificate.id;

    await expect(methods.storeMessage(1, content)).rejects.toThrow('You need to specify an Zerlin Privacy Gateway URL');
    await methods.createAndStoreMessage({ certificateId, content }, gateway);
    await methods.createAndStoreZerlinEvent({ certificateId, content });

    expect(await getMyMessages()).toMatchObject([{ content: { isAuthentic: true } }]);
    const stored = issuer.asked('event.create')[0]!.body as { params: { json: object } };
    expect(stored.params.json).toEqual(brand.products.watch);
  });

  it('learns that the owner takes no messages from it', async () => {
    const { certificate, setMessageAuthorizationFor } = await receiverOf(0);
    await setMessageAuthorizationFor(certificate.id, brand.account.address, false);

    // The issuer is still whitelisted, so no diagnosis check explains the failure.
    await expect(methods.createMessage({ certificateId: certificate.id, content })).rejects.toMatchObject([
      { code: 'error.unknown' },
    ]);
    const stranger = builder.fromRandomMnemonic().methods;
    await expect(stranger.createMessage({ certificateId: certificate.id, content })).rejects.toMatchObject([
      { code: 'approve.store' },
      { code: 'credit.message' },
      { code: 'message.whitelist' },
    ]);
  });
});
