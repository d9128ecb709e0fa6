import { member, toString, type SchemaNode } from '@quillon/cert';
import type { IssuerDocument } from '../../../../models/documents.ts';
import { isRecord } from '../../../libs/helpers.ts';

/** Members that a wallet acts on or shows as genuine. Nothing unsealed is kept in them, at any depth. */
const sealedOnly = new Set([
  'customAttributes',
  'externalContents',
  'i18n',
  'medias',
  'parentCertificates',
  'pictures',
  'providers',
  'serialnumber',
  'transparencyItems',
]);

/** A copy of the document with only the values that can't be changed without changing its imprint. */
export function sealedPart<Document extends IssuerDocument>(schema: SchemaNode, document: Document): Document {
  return (sealedValue(schema, document) ?? {}) as Document;

  function sealedValue(node: SchemaNode, value: unknown): unknown {
    if (node.type === 'object') {
      const members = Object.entries(node.properties ?? {})
        .map(([name, property]) => [name, sealedValue(property, member(value, name))])
        .filter(([, sealed]) => sealed !== undefined);
      return members.length ? Object.fromEntries(members) : undefined;
    }
    if (node.type === 'array') {
      const itemNode = node.items ?? schema;
      const items = Array.isArray(value) ? value.map((item) => sealedValue(itemNode, item)) : [];
      if (items.every((item) => item === undefined)) return undefined;
      // An empty item keeps its place: lists are merged by index.
      return items.map((item) => item ?? (itemNode.type === 'object' ? {} : null));
    }
    return sealedLeaf(node, value);
  }
}

/** A leaf is hashed by its text, which different values can share. */
function sealedLeaf({ type }: SchemaNode, value: unknown): unknown {
  const text = toString(value);
  // null, "" and [] hash like a missing value, and all records hash alike.
  if (!text || [value].flat(Infinity).some(isRecord)) return undefined;
  // 0 and ["0"] hash like "0", and "false" like false: the schema says which was meant.
  if (type === 'string') return text;
  if (type === 'boolean' && /^(true|false)$/.test(text)) return text === 'true';
  if ((type === 'number' || type === 'integer') && String(Number(text)) === text) return Number(text);
  return structuredClone(value);
}

/** Adds to `sealed` the other members of `document`, where they replace nothing and can't mislead. */
export function withExtras<Document extends IssuerDocument>(sealed: Document, document: Document): Document {
  const extras = Object.fromEntries(Object.entries(document).filter(([name]) => !sealedOnly.has(name)));
  return fillGaps(sealed, extras) as Document;
}

function fillGaps(sealed: unknown, extra: unknown): unknown {
  if (sealed === undefined) return extra;
  if (Array.isArray(sealed) && Array.isArray(extra)) return sealed.map((item, index) => fillGaps(item, extra[index]));
  if (!isRecord(sealed) || !isRecord(extra)) return sealed;

  const filled = Object.entries(extra)
    .filter(([name]) => name !== '__proto__') // `Object.assign` would make it the prototype of a copy
    .map(([name, value]) => [name, fillGaps(member(sealed, name), value)]);
  return { ...sealed, ...Object.fromEntries(filled) };
}
