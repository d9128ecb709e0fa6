import type { SchemaNode } from '@quillon/cert';
import { StoreNamespace } from '../../../../models/store.ts';
import { memoizeFetch } from '../../../libs/promise/memoize-fetch.ts';
import type { Services } from '../../service.ts';
import { isSchema } from '../utils-service/utils-service.ts';

/** In characters. A larger schema is not kept. */
const maxLength = 100_000;

const isKept = (schema: unknown): boolean => isSchema(schema) && JSON.stringify(schema).length <= maxLength;

/** Keeps the trusted schemas, so that a document needn't wait for its own. */
export class KnownSchemas {
  private readonly services: Services<'cache' | 'utils'>;
  private readonly known = new Map<string, SchemaNode>();

  constructor(services: Services<'cache' | 'utils'>) {
    this.services = services;
  }

  /** The schema as it was last fetched, maybe at an earlier start or by the browser. */
  async find(url: string): Promise<SchemaNode> {
    return this.known.get(url) ?? this.open(url);
  }

  private readonly open = memoizeFetch(async (url: string): Promise<SchemaNode> => {
    const { cache, utils } = this.services;
    const kept = await cache.find<SchemaNode>(StoreNamespace.schema, url, isKept);
    if (!kept) return this.keep(url, await utils.openSchema(url));
    this.known.set(url, kept);
    // Nobody waits for it, but a schema that its server has replaced must not hold for ever.
    void this.fetch(url).catch(() => undefined);
    return kept;
  });

  /** The schema as its server has it now. It is the same object as long as nothing has changed. */
  async fetch(url: string): Promise<SchemaNode> {
    return this.keep(url, await this.services.utils.fetchSchema(url));
  }

  private keep(url: string, schema: SchemaNode): SchemaNode {
    const known = this.known.get(url);
    if (known && JSON.stringify(known) === JSON.stringify(schema)) return known;
    this.known.set(url, schema);
    if (isKept(schema)) this.services.cache.set(StoreNamespace.schema, url, schema).catch(() => undefined);
    return schema;
  }
}
