import { gzipSync } from 'node:zlib';
import type { Address } from 'viem';
import { describe, expect, it, vi } from 'vitest';
import { startWorld } from '../../../test/world.ts';
import { Zerlin } from '../zerlin/zerlin.ts';
import { parseDocument, TooLargeError } from './bounded-document.ts';

const { sandbox, brand, issuer } = await startWorld();
const { watch } = brand.products;

/** A few kilobytes that unpack to 20 MB. */
const bomb = gzipSync(`{"result":{"name":"${'a'.repeat(20_000_000)}"}}`);
const sendBomb = () =>
  new Response(bomb, { headers: { 'content-type': 'application/json', 'content-encoding': 'gzip' } });

/** Wallets that find the same cache, as after a restart, and fetch as an app does. */
async function startApp() {
  vi.stubGlobal('fetch', sandbox.fetch);
  const store = new Map<string, string>();
  const wallets = await new Zerlin()
    .setStore({
      hasItem: async (key) => store.has(key),
      getStoreItem: async (key) => JSON.parse(store.get(key)!) as unknown,
      setStoreItem: async (key, value) => store.set(key, JSON.stringify(value)),
    })
    .init('testnet');
  const { privateKey, address } = wallets.fromRandomMnemonic();
  return { address: address as Address, start: () => wallets.fromPrivateKey(privateKey!)['services'] };
}
type App = Awaited<ReturnType<typeof startApp>>;

describe('A document that would freeze its reader', () => {
  /** Each issues a document, and returns how to read it. */
  const kinds = {
    async certificate({ start }: App) {
      const { id, passphrase } = await brand.mint({ published: true });
      return () => start().details.getCertificateContent({ certificateId: id, passphrase });
    },
    async identity({ start }: App) {
      return () => start().identities.getSimpleIdentity(brand.account.address);
    },
    async event({ start }: App) {
      const certificate = await brand.mint();
      await brand.event(certificate);
      const parameters = { certificateId: certificate.id, passphrase: certificate.passphrase };
      return async () => (await start().events.getCertificateZerlinEvents(parameters))[0]!.content;
    },
    async message({ address, start }: App) {
      const messageId = await brand.send(await brand.mint({ owner: address }));
      return () =>
        start()
          .messages.getMessage({ messageId })
          .catch(() => ({ isUnchecked: true }));
    },
  };
  const requests = { certificate: '*', identity: '/published/*', event: 'event.read', message: 'message.read' };

  it.each(Object.entries(kinds))('could not be read, and is asked for once: %s', async (kind, issue) => {
    const app = await startApp();
    const read = await issue(app);
    if (kind === 'certificate') await app.start().identities.getSimpleIdentity(brand.account.address);
    issuer.forget();
    issuer.fail(requests[kind as keyof typeof kinds], sendBomb);

    expect(await read()).toMatchObject({ isUnchecked: true });
    expect(await read()).toMatchObject({ isUnchecked: true });

    expect(issuer.asked(kind === 'certificate' ? undefined : requests[kind as keyof typeof kinds])).toHaveLength(1);
  });
});

describe('The limit', () => {
  const pictures = Array.from({ length: 3000 }, (_, order) => ({ ...watch.medias[0], order }));
  const texts = Array.from({ length: 11 }, (_, number) => ({
    language: `l${number}`,
    description: 'é,["'.repeat(75_000),
  }));

  it('leaves room for 3000 pictures and a text of 300 kB in eleven languages', () => {
    const document = { ...watch, medias: pictures, i18n: texts };
    expect(parseDocument(JSON.stringify(document))).toEqual(document);
  });

  it.each([
    ['many values', `[${'0,'.repeat(100_000)}0]`],
    ['many members', JSON.stringify(Object.fromEntries(Array.from({ length: 100_000 }, (_, name) => [name, 0])))],
    ['many levels', '['.repeat(1000) + ']'.repeat(1000)],
  ])('stops %s', (_, text) => {
    expect(() => parseDocument(text)).toThrow(TooLargeError);
  });
});
