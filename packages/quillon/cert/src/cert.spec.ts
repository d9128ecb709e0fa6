import { createHash } from 'node:crypto';
import { describe, expect, it, vi } from 'vitest';
import { Cert, type SchemaNode } from './index.ts';

/** SHA-256 from Node, independent of the package under test. */
const h = (text: string): string => createHash('sha256').update(text, 'utf8').digest('hex');

const text: SchemaNode = { type: 'string' };
const object = (properties: Record<string, SchemaNode>): SchemaNode => ({ type: 'object', properties });
const list = (items: SchemaNode): SchemaNode => ({ type: 'array', items });

const imprint = (schema: SchemaNode, document: unknown): Promise<string> => new Cert({ schema }).imprint(document);

describe('The imprint of a document', () => {
  it('is the one that peers compute', async () => {
    const expected = '8b40d3cc631ab5b4eef3fa4de63f02aef1c1d8eed18b68ab9575ea039cbfd4ce';

    expect(await imprint(object({ name: text }), { name: 'abc' })).toBe(expected);
    expect(await imprint(object({ name: text }), { name: 'abc', note: 'not in the schema' })).toBe(expected);
  });

  const wide = object(Object.fromEntries(Array.from({ length: 1000 }, (_, name) => [`a${name}`, text])));
  it.each([
    ['a million leaves', object({ items: list(wide) }), { items: Array.from({ length: 1000 }, () => 0) }],
    ['lists nested a thousand deep', { type: 'array' }, JSON.parse('['.repeat(1000) + ']'.repeat(1000))],
  ])('is refused for %s', async (_, schema, document) => {
    await expect(imprint(schema, document)).rejects.toThrow('too large');
  });

  it('is computed in pieces for a product with 3,000 pictures, so that a page can answer meanwhile', async () => {
    const picture = Object.fromEntries(
      ['url', 'type', 'mediaType', 'preview', 'thumbnail', 'order'].map((name) => [name, text]),
    );
    const medias = Array.from({ length: 3000 }, (_, order) => ({ url: `${order}.jpg`, type: 'product', order }));
    const answer = vi.fn();
    const page = setInterval(answer);

    await imprint(object({ medias: list(object(picture)) }), { medias });

    clearInterval(page);
    expect(answer.mock.calls.length).toBeGreaterThan(1);
  });

  it.each([
    ['names with dots', { schema: object({ a: object({ b: object({ c: text }) }), 'a.b': object({ d: text }) }) }],
    ['hashes of its own', { schema: object({ a: text }), hasher: (value: unknown) => `<${String(value)}>` }],
  ])('is the root of its recipes, also with %s', async (_, configuration) => {
    const cert = new Cert(configuration);
    const document = { a: { b: { c: 'x' } }, 'a.b': { d: 'y' } };

    const [outermost] = await cert.notarize(document);

    expect(await cert.imprint(document)).toBe(outermost!.nodes[0]!.hash);
  });

  it('chains nested groups into the root', async () => {
    const schema = object({ name: text, $schema: text, medias: list(object({ url: text, type: text })) });
    const document = { $schema: 's', name: 'Uhr "ü" 時計', medias: [{ type: 'picture', url: 'u' }] };

    const media = h(
      h(h('picture') + h('medias.0.0')) + h(h(h('u') + h('medias.0.1')) + h(h('medias.0.2'))), //
    );
    const medias = h(h(h(media) + h('medias.0')) + h(h('medias.1')));
    const root = h(
      h(h('s') + h('0')) + h(h(h(medias) + h('1')) + h(h(h('Uhr "ü" 時計') + h('2')) + h(h('3')))), //
    );
    expect(await imprint(schema, document)).toBe(root);
  });

  it('takes the elements of a list in text order: 0, 1, 10, 11, 2 …', async () => {
    const tags = Array.from({ length: 12 }, (_, index) => `tag ${index}`);
    let group = h(h('tags.12'));
    [0, 1, 10, 11, 2, 3, 4, 5, 6, 7, 8, 9].reverse().forEach((element, fromEnd) => {
      group = h(h(h(`tag ${element}`) + h(`tags.${11 - fromEnd}`)) + group);
    });

    expect(await imprint(object({ tags: list(text) }), { tags })).toBe(h(h(h(group) + h('0')) + h(h('1'))));
  });

  it.each([
    [{ a: 'x' }, '[object Object]'],
    [{ toString: 'x' }, '[object Object]'],
    [[1, [2, null], {}], '1,2,,[object Object]'],
    [1e21, '1e+21'],
    [0.0000001, '1e-7'],
    [-0, '0'],
    [123456789012345680000, '123456789012345680000'],
    [false, 'false'],
    [null, ''],
    ['\ud800', '\ufffd'],
  ])('hashes %j as "%s"', async (value, as) => {
    expect(await imprint(object({ name: text }), { name: value })).toBe(h(h(h(as) + h('0')) + h(h('1'))));
  });

  it('treats a missing list as empty, and an inherited property as missing', async () => {
    const schema = object({ constructor: text, tags: list(text) });
    const expected = await imprint(schema, {});

    expect(await imprint(schema, { tags: null })).toBe(expected);
    expect(await imprint(schema, { tags: [] })).toBe(expected);
    expect(await imprint(schema, { constructor: 'x' })).not.toBe(expected);
    expect(expected).toBe(h(h(h('') + h('0')) + h(h(h('') + h('1')) + h(h('2')))));
  });

  it('is that of the first group named like a list index, as in imprints on the chain', async () => {
    const schema = object({ name: text, '10': list(text), '2': object({ size: text }) });

    expect(await imprint(schema, { name: 'abc', '2': { size: 'XL' } })).toBe(
      h(h(h('XL') + h('2.0')) + h(h('2.1'))), //
    );
  });

  it.each<[string, SchemaNode, unknown]>([
    ['a schema without values', object({ a: object({}) }), {}],
    ['a schema that is a value', text, 'abc'],
    ['an object without properties', object({ a: { type: 'object' } }), {}],
    ['a text where a list belongs', object({ tags: list(text) }), { tags: 'abc' }],
    ['an object where a list belongs', object({ tags: list(text) }), { tags: {} }],
  ])('fails for %s', async (_, schema, document) => {
    await expect(imprint(schema, document)).rejects.toThrow();
  });
});

describe('A part of a document', () => {
  const schema = object({ name: text, owner: text, medias: list(object({ url: text, type: text })) });
  const document = { name: 'Watch', owner: 'secret', medias: [{ url: 'first' }, { url: 'second', type: 'picture' }] };
  const cert = new Cert({ schema });
  const paths = [['name'], ['medias', 1, 'url']];

  it('is shown and proven without the rest', async () => {
    const exposed = cert.expose(document, paths);
    const recipes = await cert.disclose(document, paths);

    expect(exposed).toEqual({ name: 'Watch', medias: [null, { url: 'second' }] });
    expect(JSON.stringify(recipes)).not.toMatch(/secret|picture|first/);
    expect(await cert.calculate(exposed, recipes)).toBe(await cert.imprint(document));
  });

  it('is not proven when it was changed', async () => {
    const recipes = await cert.disclose(document, paths);

    expect(await cert.calculate({ name: 'Another watch' }, recipes)).toBeNull();
    expect(await cert.calculate({ name: 'Watch' }, [])).toBeNull();
  });

  it('leads to the imprint when everything is shown', async () => {
    expect(await cert.calculate(document, await cert.notarize(document))).toBe(await cert.imprint(document));
  });
});
