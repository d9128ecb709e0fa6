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
