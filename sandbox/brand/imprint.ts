import { createHash } from 'node:crypto';

/** The parts of a JSON schema that decide what is hashed. */
export interface Schema {
  type?: string | string[];
  properties?: Record<string, Schema>;
  items?: Schema;
}

const hash = (text: string): string => createHash('sha256').update(text).digest('hex');

/** A document's hash, as stored on the chain. It covers every value that the schema names, and nothing else. */
export const imprint = (schema: Schema, document: unknown): `0x${string}` =>
  `0x${digestOf(schema, document, schema, [])!}`;

// An array or object gives a hash of its members' digests (undefined for an object without any); a scalar, its text.
function digestOf(schema: Schema, value: unknown, root: Schema, path: string[]): string | undefined {
  const digestOfMember = (name: string, member: Schema, of: unknown): [string, string | undefined] => [
    name,
    digestOf(member, (of as Record<string, unknown> | undefined)?.[name], root, [...path, name]),
  ];
  let members: [string, string | undefined][];
  if (schema.type === 'array') {
    members = Object.keys(value || []).map((index) => digestOfMember(index, schema.items ?? root, value));
  } else if (schema.type === 'object') {
    members = Object.entries(schema.properties!).map(([name, member]) =>
      digestOfMember(name, member, value || undefined),
    );
  } else {
    return String(value ?? '');
  }
  // Sorted as strings, array indexes too: 0, 1, 10, 2.
  const digests = members
    .filter(([, digest]) => digest !== undefined)
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([, digest]) => digest!);
  if (!digests.length) return schema.type === 'array' ? '' : undefined;
  const salt = (position: number): string => hash([...path, position].join('.'));
  return digests.reduceRight(
    (rest, digest, position) => hash(hash(hash(digest) + salt(position)) + rest),
    hash(salt(digests.length)),
  );
}
