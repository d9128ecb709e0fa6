import type { SchemaNode } from '@quillon/cert';
import { StoreNamespace } from '../../../../models/store.ts';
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

  /** The schema as it was last fetched, maybe at an earlier start. */
  async find(url: string): Promise<SchemaNode | undefined> {
    if (this.known.has(url)) return this.known.get(url);
    const kept = await this.services.cache.find<SchemaNode>(StoreNamespace.schema, url, isKept);
    if (!kept) return undefined;
    this.known.set(url, kept);
    // Nobody waits for it, but a schema that its server has replaced must not hold for ever.
    void this.fetch(url).catch(() => undefined);
    return kept;
  }

  /** The schema as its server has it now. It is the same object as long as nothing has changed. */
  async fetch(url: string): Promise<SchemaNode> {
    const latest = await this.services.utils.fetchSchema(url);
    const known = this.known.get(url);
    if (known && JSON.stringify(known) === JSON.stringify(latest)) return known;
    this.known.set(url, latest);
    if (isKept(latest)) this.services.cache.set(StoreNamespace.schema, url, latest).catch(() => undefined);
    return latest;
  }
}
