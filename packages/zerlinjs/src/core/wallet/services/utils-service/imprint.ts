import { Cert, type SchemaNode } from '@quillon/cert';

/** Deletes the document's top-level empty arrays, in place. */
export function cleanObject<Document extends object>(document: Document): Document {
  for (const [name, value] of Object.entries(document)) {
    if (Array.isArray(value) && !value.length) Reflect.deleteProperty(document, name);
  }
  return document;
}

/** The document's imprint as the chain holds it. */
export async function cert(schema: object, document: object): Promise<string> {
  return `0x${await new Cert({ schema: schema as SchemaNode }).imprint(cleanObject(document))}`;
}
