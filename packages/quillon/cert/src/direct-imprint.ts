import { sha, toString } from '@quillon/utils';
import { member } from './data.ts';
import { countValues, propertyNames, type SchemaNode } from './schema.ts';
import { yieldToEventLoop } from './yield-to-event-loop.ts';

/** By schema and path, the digests of missing objects. All documents share them, since no value goes into them. */
const missingObjects = new WeakMap<SchemaNode, Map<string, Promise<string | undefined>>>();
/** The most digests that are kept for each schema. */
const maxMissingObjects = 10_000;

const hash = (text: string): string => sha(256, text);

/** Whether each path of the schema has its own text, and the imprint is the root of the outermost group. */
export function canImprintDirectly(schema: SchemaNode): boolean {
  const hasPlainNames = (node?: SchemaNode): boolean =>
    Object.entries(node?.properties ?? {}).every(([name, inner]) => /^[^.]+$/.test(name) && hasPlainNames(inner)) &&
    (!node?.items || hasPlainNames(node.items));
  const isIndex = (name: string): boolean => /^\d+$/.test(name);
  return schema.type === 'object' && !Object.keys(schema.properties ?? {}).some(isIndex) && hasPlainNames(schema);
}

/** Computes the imprint in small pieces of work, and without making the document's recipes. */
export async function imprintDirectly(schema: SchemaNode, document: unknown): Promise<string> {
  countValues(schema, document); // refuses one that is too large
  const missing = missingObjects.get(schema) ?? new Map<string, Promise<string | undefined>>();
  missingObjects.set(schema, missing);

  const imprint = await digest(document, schema, '');
  if (imprint === undefined) throw new Error('The schema names no value');
  return imprint;

  /**
   * What the group around a value hashes for it: its text, or the root of its own group. Undefined for an object whose
   * schema names no value. `prefix` is the path, with a dot behind each step.
   */
  async function digest(value: unknown, node: SchemaNode, prefix: string): Promise<string | undefined> {
    if (node.type === 'array') return (await digestAll(value, itemsOf(value, node), prefix)) ?? '';
    if (node.type !== 'object') return toString(value);
    if (typeof value === 'object' && value !== null) return digestAll(value, membersOf(node), prefix);

    const known = missing.get(prefix);
    if (known) return known;
    const found = digestAll(undefined, membersOf(node), prefix);
    if (missing.size < maxMissingObjects) missing.set(prefix, found);
    return found;
  }

  async function digestAll(value: unknown, members: [string, SchemaNode][], prefix: string) {
    const digests: string[] = [];
    for (const [name, node] of members) {
      const found = await digest(member(value, name), node, `${prefix}${name}.`);
      if (found !== undefined) digests.push(found);
    }
    return digests.length ? rootOf(digests, prefix) : undefined;
  }

  /** In text order (0, 1, 10, 2), as peers hash them. */
  function itemsOf(value: unknown, { items = schema }: SchemaNode): [string, SchemaNode][] {
    if (value && !Array.isArray(value)) throw new Error('The document has no list where its schema names one');
    const indexes = Object.keys(value || []).sort();
    return indexes.map((index) => [index, items]);
  }
}

const membersOf = (node: SchemaNode): [string, SchemaNode][] =>
  propertyNames(node).map((name) => [name, node.properties![name]!]);

/** The root of a group's chain of hashes, as `Merkle` makes it. */
async function rootOf(digests: readonly string[], prefix: string): Promise<string> {
  let root = hash(hash(`${prefix}${digests.length}`));
  for (let position = digests.length - 1; position >= 0; position--) {
    root = hash(hash(hash(digests[position]!) + hash(`${prefix}${position}`)) + root);
    const pause = yieldToEventLoop();
    if (pause) await pause;
  }
  return root;
}
