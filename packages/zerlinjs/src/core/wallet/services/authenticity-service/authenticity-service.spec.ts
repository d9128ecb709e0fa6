import { Cert, type SchemaNode } from '@quillon/cert';
import { describe, expect, it, vi } from 'vitest';
import { startWorld } from '../../../../../test/world.ts';
import type { ContentDocument, IssuerDocument } from '../../../../models/documents.ts';

const { sandbox, brand, builder, issuer, schemas } = await startWorld();
const { watch, bag } = brand.products;
const latest = (await sandbox.httpFetch(watch.$schema)) as SchemaNode;
const newReader = () => builder.fromRandomMnemonic()['services'];

async function read(
  { id, passphrase }: { id: number; passphrase: string },
  languages?: string[],
  reader = newReader(),
) {
  return reader.details.getCertificateContent({
    certificateId: id,
    passphrase,
    query: { content: true, advanced: { languages } },
  });
}

const forgersSchemas = '/sandbox/issuer/published/schemas';

/** Gives `changes` the imprint of `original`: the forger's schema names only dummies, which hold the root's values. */
async function forge<Document extends IssuerDocument>(original: Document, changes: object): Promise<Document> {
  const cert = new Cert({ schema: (await sandbox.httpFetch(original.$schema!)) as SchemaNode });
  const [root] = await cert.notarize(original);
  const dummies = Object.fromEntries(root!.values.map(({ index, value }) => [`dummy${100 + index}`, value]));
  const schema = { type: 'object', properties: Object.fromEntries(Object.keys(dummies).map((name) => [name, {}])) };
  issuer.publish('/published/schemas/dummies.json', schema);

  const forged = { ...original, ...changes, ...dummies, $schema: `${forgersSchemas}/dummies.json` };
  expect(await new Cert({ schema }).imprint(forged)).toBe(await cert.imprint(original));
  return forged;
}

describe('A document under a schema of its own', () => {
  const name = 'FORGED platinum watch';
  const reader = builder.fromRandomMnemonic();
  const fresh = () => builder.fromPrivateKey(reader.privateKey!)['services'];

  /** Each issues a document and returns how to read it, and the request that fetches it. */
  const kinds = {
    async certificate() {
      const certificate = await brand.mint({ content: bag });
      return { request: 'certificate.read', read: () => read(certificate) };
    },
    async update() {
      const certificate = await brand.mint();
      await brand.update(certificate, bag);
      return { request: 'update.read', read: () => read(certificate) };
    },
    async identity() {
      return { request: '/published/*', read: () => fresh().identities.getSimpleIdentity(brand.account.address) };
    },
    async event() {
      const certificate = await brand.mint();
      await brand.event(certificate);
      const parameters = { certificateId: certificate.id, passphrase: certificate.passphrase };
      const read = async () => (await fresh().events.getCertificateZerlinEvents(parameters))[0]!.content;
      return { request: 'event.read', read };
    },
    async message() {
      const messageId = await brand.send(await brand.mint({ owner: reader.address as `0x${string}` }));
      return { request: 'message.read', read: async () => (await fresh().messages.getMessage({ messageId })).content! };
    },
  };

  it.each(Object.entries(kinds))('is not an authentic %s, and its schema is not fetched', async (_, issue) => {
    const { request, read } = await issue();
    const original = await read();
    expect(original.isAuthentic).toBe(true);

    const forged = await forge(original.data!, { name });
    issuer.fail(request, () => forged);

    expect(await read()).toMatchObject({ isAuthentic: false, data: { name } });
    expect(issuer.asked().filter(({ path }) => path.includes('dummies'))).toEqual([]);
  });

  it('can be issued', async () => {
    issuer.publish('/published/schemas/own.json', { type: 'object', properties: { name: { type: 'string' } } });
    const { certificateId, passphrase } = await builder
      .fromPrivateKey(brand.account.privateKey)
      ['services'].certificates.createAndStoreCertificate(
        {
          content: { $schema: `${forgersSchemas}/own.json`, name: 'Own' },
        },
        '/sandbox/issuer/testnet',
      );
    const certificate = { id: Number(certificateId), passphrase };

    expect(await read(certificate)).toMatchObject({ isAuthentic: false, data: { name: 'Own' } });
  });
});

describe('What a server adds to an authentic certificate', () => {
  const serialnumber = [{ type: 'serialnumber', value: 'FORGED' }];
  const deferredClaim = [{ type: 'deferred_claim', value: 'https://forger.example' }];
  const inFrench = (members: object) => ({
    i18n: [{ language: 'fr-FR', name: 'Montre', ...members }],
  });
  const translated = { ...watch, ...inFrench({}) };
  const older = { $schema: bag.$schema.replace(/version.*/, 'version1/ZerlinAsset.json'), name: 'Bag' };

  it.each<[string, { $schema: string }, object]>([
    ['a serial number in a translation', translated, inFrench({ serialnumber })],
    ['another schema in a translation', translated, inFrench({ $schema: older.$schema })],
    ['empty values in a translation', translated, inFrench({ model: '', description: null, externalContents: [] })],
    ['translations, to the older schema', older, inFrench({ name: 'FORGED', serialnumber })],
    ['a prototype', older, JSON.parse('{ "__proto__": { "model": "FORGED" } }') as object],
    ['custom attributes', older, { customAttributes: deferredClaim }],
    ['media and transparency', older, { medias: watch.medias, transparencyItems: [{ title: 'FORGED' }] }],
    ['pictures and providers', translated, { pictures: [{ src: 'FORGED' }], providers: [{ url: 'FORGED' }] }],
    ['a member of a media entry', translated, { medias: watch.medias.map((each) => ({ ...each, title: 'FORGED' })) }],
    ['parents', older, { parentCertificates: [{ type: 'a', zerlinLink: 'https://testnet.localhost/1,abc' }] }],
    [
      'other types with the same text',
      { ...translated, serialnumber: [{ type: 'serialnumber', value: '1' }] } as typeof older,
      {
        serialnumber: [{ type: ['serialnumber'], value: 1 }],
        medias: watch.medias.map((each) => ({ ...each, order: [each.order] })),
      },
    ],
  ])('does not show: %s', async (_, content, added) => {
    const served = { ...content, ...added };
    const honest = await read(await brand.mint({ content }), ['fr']);

    const { isAuthentic, data, raw, parents } = await read(await brand.mint({ content, served }), ['fr']);

    expect(isAuthentic).toBe(true);
    expect(data).toEqual(honest.data);
    expect(raw).toEqual(served);
    expect(parents).toBeUndefined();
  });

  it('stays if it replaces nothing and the wallet does not act on it', async () => {
    const certificate = await brand.mint({ content: older, served: { ...older, motto: 'Slowly' } });

    expect((await read(certificate)).data).toEqual({ ...older, motto: 'Slowly' });
  });

  it('does not replace what a parent has sealed', async () => {
    const parent = await brand.mint({ content: { ...older, model: 'M1', picture: 'genuine.png', serialnumber } });
    const content = { $schema: watch.$schema, parentCertificates: [{ type: 'a', zerlinLink: parent.link }] };
    const added = { picture: 'FORGED', model: '', name: null, serialnumber: null };

    const { isAuthentic, data } = await read(await brand.mint({ content, served: { ...content, ...added } }));

    expect(isAuthentic).toBe(true);
    expect(data).toEqual({ ...content, name: 'Bag', model: 'M1', picture: 'genuine.png', serialnumber });
  });
});

describe('A schema from an earlier start', () => {
  const { $schema } = watch;
  const older: SchemaNode = { type: 'object', properties: { name: { type: 'string' } } };

  /** What a reader who has kept that schema says of a document that was sealed under the `sealing` one. */
  async function readerWith(kept: unknown, sealing: SchemaNode = latest) {
    const { authenticity, cache, utils } = newReader();
    await cache.set('schema', $schema, kept);
    const imprint = await utils.cert(sealing, { $schema, name: 'Watch' });
    return () => authenticity.verify({ $schema, name: 'Watch' }, imprint);
  }

  it('serves while its server is down', async () => {
    const verify = await readerWith(latest);
    schemas.fail('/*', 500);

    expect(await verify()).toMatchObject({ isAuthentic: true });
  });

  it.each<[string, unknown]>([
    ['outdated', older],
    ['damaged', { ...latest, properties: { name: null } }],
    ['no schema', 'half a sche'],
    ['too large', { ...latest, description: 'x'.repeat(200_000) }],
  ])('makes no document a forgery if it is %s', async (_, kept) => {
    const verify = await readerWith(kept);

    schemas.fail('/*', 500);
    expect(await verify()).toMatchObject({ isAuthentic: false, isUnchecked: true });
    schemas.heal();
    expect(await verify()).toMatchObject({ isAuthentic: true });
  });

  it('is asked for once more before documents are forgeries, and not for each of them', async () => {
    const { authenticity } = newReader();
    schemas.forget();

    for (const name of ['Watch', 'Bag']) {
      expect(await authenticity.verify({ $schema, name }, '0x00')).toMatchObject({ isAuthentic: false });
    }
    expect(schemas.asked()).toHaveLength(2);
  });

  it('does not hold for long once its server has another one', async () => {
    const verify = await readerWith(older, older);
    await verify();

    await vi.waitFor(async () => expect(await verify()).toMatchObject({ isAuthentic: false }));
  });
});

it('A record where the schema names a single value is not sealed', async () => {
  const { authenticity, utils } = newReader();
  schemas.fail('/*', () => ({
    type: 'object',
    properties: { name: {}, providers: { $ref: '#/providers' }, i18n: {} },
  }));
  const identity = (text: string) => ({
    $schema: watch.$schema,
    name: 'Brand',
    providers: [{ address: text }],
    i18n: [{ language: 'fr', name: text }],
  });

  const verified = await authenticity.verify(identity('FORGED'), await utils.calculateImprint(identity('genuine')));

  expect(verified).toEqual({ isAuthentic: true, data: { $schema: watch.$schema, name: 'Brand' } });
});

describe('A document that takes long to check', () => {
  const medias = Array.from({ length: 1000 }, (_, order) => ({ order }));
  const parse = (name: string) =>
    JSON.parse(
      `{ "$schema": "${watch.$schema}", "name": ${name}, "medias": ${JSON.stringify(medias)} }`,
    ) as ContentDocument;

  it('is hashed once, authentic or not', async () => {
    const { authenticity, utils } = newReader();
    const genuine = await utils.calculateImprint(parse('"Watch"'));
    const hashing = vi.spyOn(Cert.prototype, 'imprint');

    for (const [imprint, isAuthentic] of [
      ['0x00', false],
      [genuine, true],
      ['0x00', false],
    ] as const) {
      expect(await authenticity.verify(parse('"Watch"'), imprint)).toMatchObject({ isAuthentic });
    }
    expect(hashing).toHaveBeenCalledOnce();
  });

  it('does not pass for one that differs in a number too large for JSON', async () => {
    const { authenticity, utils } = newReader();
    const genuine = await utils.calculateImprint(parse('null'));

    expect(await authenticity.verify(parse('null'), genuine)).toMatchObject({ isAuthentic: true });
    expect(await authenticity.verify(parse('1e999'), genuine)).toMatchObject({ isAuthentic: false });
  });
});

/** In any order: lists are sorted for display. */
const valuesOf = (value: unknown): unknown[] =>
  typeof value === 'object' && value ? Object.values(value).flatMap(valuesOf).sort() : [value ?? []].flat();

it.each(Object.entries(brand.products))('The sample %s is authentic and whole in every language', async (_, sample) => {
  const content: ContentDocument = sample;
  const certificate = await brand.mint({ content: sample });

  for (const translation of [{ language: content.language }, ...(content.i18n ?? [])]) {
    const { isAuthentic, data } = await read(certificate, [translation.language ?? 'en']);
    expect(isAuthentic).toBe(true);
    expect(valuesOf(data)).toEqual(valuesOf({ ...content, ...translation }));
  }
});
