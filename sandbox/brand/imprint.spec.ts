/*
 * Checks `imprint` against one fixed hash and against the wallet's own `Cert` class. The
 * comparison runs first on sample products and a brand identity, then on generated documents for
 * five schemas. The generator walks a schema and draws its choices from a seeded sequence, so each
 * seed stands for one document.
 */
import { Cert } from '@quillon/cert';
import { expect, it } from 'vitest';
import { schema, type SchemaName } from '../services/schemas.ts';
import { identityDocument } from './identities.ts';
import { imprint, type Schema } from './imprint.ts';
import { products } from './products.ts';

it('seals a document as the chain expects it', () => {
  const named = { type: 'object', properties: { name: { type: 'string' } } };

  // Only `name` is hashed, at position 0 of an empty path. With h for SHA-256 in hex, the result
  // is h(h(h('abc') + h('0')) + h(h('1'))), where the last part closes a list of one member.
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
  // Twelve entries, because from the eleventh on the order of indexes as strings differs from
  // their order as numbers. The `order` values run from 0 to 2.75 in quarters, and each `url` is
  // null, which is hashed as empty text.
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

/** Pseudorandom, so that a failure comes again: whole numbers from 0 to `below` - 1. */
function newDice(seed: number): (below: number) => number {
  // The state lives in the `seed` parameter and moves on with each roll. The product stays below
  // 2^53, so the arithmetic is exact. From seed 1 the state becomes 48271, and `roll(6)` gives 1.
  return (below) => (seed = (seed * 48_271) % 2_147_483_647) % below;
}

/** A document with values that fit the schema, and others where they don't break it. */
function randomDocument({ type, properties = {}, items }: Schema, roll: (below: number) => number): unknown {
  // The first four values must stay falsy: the array branch picks from them alone, and `imprint`
  // reads each as an empty array. A non-empty string there would count as a list of characters.
  const anyValue = [undefined, null, '', 0, 'Uhr "ü" 時計', 1e21, -0.5, true, false, { a: 1 }, [1, [null, 'x']]];
  if (type === 'array') {
    // Lengths run from 0 to 13. One time in four a falsy value takes the array's place.
    return roll(4) ? Array.from({ length: roll(14) }, () => randomDocument(items!, roll)) : anyValue[roll(4)];
  }
  if (type !== 'object' || !roll(6)) return anyValue[roll(anyValue.length)];
  return Object.fromEntries(Object.entries(properties).map(([name, node]) => [name, randomDocument(node, roll)]));
}

it.each<SchemaName>([
  'version1/ZerlinAsset.json',
  'version2/ZerlinProductCertificate-i18n.json',
  'version1/ZerlinIdentity-i18n.json',
  'version1/ZerlinEvent-i18n.json',
  'version1/ZerlinMessage-i18n.json',
])('agrees with the wallet, and with its recipes, on any document under %s', async (name) => {
  const form = schema(name);
  const cert = new Cert({ schema: form });
  // Seeds start at 1 because 0 would stay 0, and every roll with it.
  for (let seed = 1; seed <= 20; seed++) {
    const document = randomDocument(form, newDice(seed));
    const [outermost] = await cert.notarize(document);
    const expected = imprint(form, document);
    expect([`0x${await cert.imprint(document)}`, `0x${outermost!.nodes[0]!.hash}`]).toEqual([expected, expected]);
  }
});
