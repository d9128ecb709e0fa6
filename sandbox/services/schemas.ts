/*
 * Builds JSON schemas from a few small helpers and serves them under their names. The same table
 * answers typed lookups through schema and HTTP requests through schemaHost, so both give the same
 * object. hashOfSources in state.ts reads this source too, so an edit here changes that hash.
 */
import type { Schema } from '../brand/imprint.ts';
import { Service } from '../server.ts';

const text: Schema = { type: 'string' };
const number: Schema = { type: 'number' };
/**
 * For example, list(text) gives an array type whose items are strings.
 */
const list = (items: Schema): Schema => ({ type: 'array', items });
/**
 * Sets neither required nor additionalProperties, so a validator accepts a document that lacks
 * some of these members or has others besides. What is listed only has to have the right type.
 */
const record = (properties: Record<string, Schema>): Schema => ({ type: 'object', properties });

/**
 * These parts are shared by reference among several schemas, so changing one in place would change
 * each schema that uses it.
 */
const media = record({ type: text, mediaType: text, url: text, preview: text, thumbnail: text, order: number });
const link = record({ type: text, title: text, url: text, order: number });
const typedValue = record({ type: text, value: text });

/** The schema of a document whose `i18n` entries may override the `translatable` members. */
const translated = (own: Record<string, Schema>, translatable: Record<string, Schema>): Schema =>
  record({
    $schema: text,
    language: text,
    ...own,
    ...translatable,
    i18n: list(record({ language: text, ...translatable })),
  });

/**
 * Each key is also the path at which the schema is served, so renaming one moves its address.
 */
const schemas = {
  'version1/ZerlinAsset.json': record({
    $schema: text,
    name: text,
    model: text,
    description: text,
    category: text,
    picture: text,
    pictures: list(record({ src: text })),
    serialnumber: list(typedValue),
    externalContents: list(link),
  }),
  'version2/ZerlinProductCertificate-i18n.json': translated(
    {
      category: text,
      subCategory: text,
      serialnumber: list(typedValue),
      medias: list(media),
      customAttributes: list(typedValue),
      parentCertificates: list(record({ type: text, zerlinLink: text })),
    },
    {
      name: text,
      model: text,
      description: text,
      externalContents: list(link),
      transparencyItems: list(
        record({
          category: text,
          title: text,
          subtitle: text,
          description: text,
          pictures: list(text),
          medias: list(media),
          externalContents: list(link),
        }),
      ),
    },
  ),
  'version1/ZerlinIdentity-i18n.json': translated(
    {
      name: text,
      companyName: text,
      rpcEndpoint: text,
      pictures: list(record({ type: text, url: text })),
      socialmedia: list(typedValue),
      providers: list(record({ type: text, url: text, address: text })),
    },
    { description: text, externalContents: list(link) },
  ),
  'version1/ZerlinEvent-i18n.json': translated(
    { eventType: text, highlightText: text, medias: list(media) },
    { title: text, description: text, externalContents: list(link) },
  ),
  'version1/ZerlinMessage-i18n.json': translated(
    { pictures: list(media) },
    { title: text, content: text, externalContents: list(link) },
  ),
};

/**
 * Taken from the keys of the table, so a misspelt name in a call of schema fails the type check.
 */
export type SchemaName = keyof typeof schemas;

export const schema = (name: SchemaName): Schema => schemas[name];

/** Serves the JSON schemas from which imprints are computed. */
export const schemaHost = (): Service =>
  new Service().file('/*', ({ path }) => {
    // The keys have no leading slash: /version1/ZerlinAsset.json becomes
    // version1/ZerlinAsset.json.
    const name = path.slice(1);
    return name in schemas ? schema(name as SchemaName) : Response.json('There is no such schema', { status: 404 });
  });
