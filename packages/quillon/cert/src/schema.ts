import { member } from './data.ts';

/** All that an imprint reads of a JSON schema. */
export interface SchemaNode {
  type?: unknown;
  properties?: Readonly<Record<string, SchemaNode>>;
  items?: SchemaNode;
}

export function propertyNames({ properties }: SchemaNode): string[] {
  if (!properties) throw new Error('An object of the schema has no properties');
  return Object.keys(properties).sort();
}

/**
 * Limits on one document: checking a hostile one must not take its reader long. An honest one may show thousands of
 * pictures, with several values each.
 */
const maxValues = 50_000;
const maxDepth = 32;

/** How many values go into the document's imprint, with those that it lacks. Throws for more than the limit. */
export function countValues(schema: SchemaNode, document: unknown): number {
  let count = 0;
  visit(document, schema, 0);
  return count;

  function visit(value: unknown, node: SchemaNode, depth: number): void {
    if (++count > maxValues || depth > maxDepth) throw new Error('The document is too large');
    if (node.type === 'object') {
      for (const [name, inner] of Object.entries(node.properties ?? {})) visit(member(value, name), inner, depth + 1);
    } else if (node.type === 'array' && Array.isArray(value)) {
      for (const item of value) visit(item, node.items ?? schema, depth + 1);
    }
  }
}
