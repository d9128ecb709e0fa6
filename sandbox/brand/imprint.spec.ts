import { Cert } from '@quillon/cert';
import { expect, it } from 'vitest';
import { schema } from '../services/schemas.ts';
import { identityDocument } from './identities.ts';
import { imprint } from './imprint.ts';
import { products } from './products.ts';

it('seals a document as the chain expects it', () => {
  const named = { type: 'object', properties: { name: { type: 'string' } } };

  expect(imprint(named, { name: 'abc', notInTheSchema: 1 })).toBe(
    '0x8b40d3cc631ab5b4eef3fa4de63f02aef1c1d8eed18b68ab9575ea039cbfd4ce',
  );
});

// The sandbox and the wallet implement the imprint independently; the results must be equal.
it('agrees with the wallet', async () => {
  const certificate = schema('version2/ZerlinProductCertificate-i18n.json');
  const identity = schema('version1/ZerlinIdentity-i18n.json');
  const media = (file: string): string => file;
  const { watch, strap } = products(media);
  const manyMedias = Array.from({ length: 12 }, (_, order) => ({ order: order / 4, url: null }));

  for (const [form, document] of [
    [certificate, watch],
    [certificate, strap],
    [certificate, { ...watch, medias: manyMedias, i18n: [] }],
    [identity, identityDocument('approved', 'mainnet', 'rpc', '0x0', media)],
  ] as const) {
    expect(imprint(form, document)).toBe(`0x${await new Cert({ schema: form }).imprint(document)}`);
  }
});
