import { countValues, type SchemaNode } from '@quillon/cert';
import { sha } from '@quillon/utils';
import { deployment } from '@zerlin/deployment';
import type { IssuerDocument } from '../../../../models/documents.ts';
import { StoreNamespace } from '../../../../models/store.ts';
import { Service } from '../../service.ts';
import { cert, cleanObject } from '../utils-service/imprint.ts';
import { KnownSchemas } from './known-schemas.ts';
import { sealedPart, withExtras } from './sealed-part.ts';
import { trustedSchemaURL } from './trusted-schema.ts';

/** An imprint of so many values is kept: anybody can send documents that take long to check, and they stay. */
const manyValues = 1000;

/** Checks certificates, identities, events and messages against their imprints on the chain. */
export class AuthenticityService extends Service<'utils' | 'cache'> {
  private readonly schemas = new KnownSchemas(this.services);

  /**
   * `data` is the document to show. If it is authentic, unsealed values that could mislead are left out. Fails for what
   * can't be a document.
   */
  async verify<Document extends IssuerDocument>(
    document: Document,
    imprint: string,
  ): Promise<{ data: Document; isAuthentic: boolean; isUnchecked?: boolean }> {
    const url = this.trustedSchemaURL(document);
    const data = cleanObject(document);
    if (!url) return { data, isAuthentic: false };

    const check = async (schema: SchemaNode) => {
      const isAuthentic = (await this.imprintOf(schema, data)) === imprint;
      return { data: isAuthentic ? withExtras(sealedPart(schema, data), data) : data, isAuthentic };
    };
    const unchecked = { data, isAuthentic: false, isUnchecked: true };
    const known = await this.schemas.find(url).catch(() => undefined);
    if (!known) return unchecked;
    const checked = await check(known).catch(() => undefined);
    if (checked?.isAuthentic) return checked;

    // Only the latest schema can tell that a document is not authentic: the known one may be damaged or outdated.
    const latest = await this.schemas.fetch(url).catch(() => undefined);
    if (!latest) return unchecked;
    return checked && latest === known ? checked : check(latest);
  }

  private async imprintOf(schema: SchemaNode, document: object): Promise<string> {
    if (countValues(schema, document) < manyValues) return cert(schema, document);
    const key = sha(256, JSON.stringify([schema, document], withInfinity));
    return this.services.cache.get(StoreNamespace.imprints, key, () => cert(schema, document));
  }

  /** The values of an authentic document that its imprint covers. */
  async sealedPartOf<Document extends IssuerDocument>(document: Document): Promise<Document> {
    const url = this.trustedSchemaURL(document);
    if (!url) throw new Error('The document’s JSON schema is not trusted');
    return sealedPart(await this.schemas.find(url), document);
  }

  /** Other schemas are not fetched: whoever writes the schema can give any content the imprint of the original. */
  private trustedSchemaURL({ $schema }: IssuerDocument): string | undefined {
    if (!$schema || typeof $schema !== 'string') throw new Error('The document names no JSON schema');
    return trustedSchemaURL($schema, deployment.trustedSchemas);
  }
}

/** A document can hold 1e999, which JSON would write like null. Its imprint is that of the text. */
const withInfinity = (_: string, value: unknown): unknown =>
  value === Infinity || value === -Infinity ? `${value}` : value;
