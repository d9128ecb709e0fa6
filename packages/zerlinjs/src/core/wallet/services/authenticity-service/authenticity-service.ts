import { countValues, type SchemaNode } from '@quillon/cert';
import { sha } from '@quillon/utils';
import { deployment } from '@zerlin/deployment';
import type { IssuerDocument } from '../../../../models/documents.ts';
import { StoreNamespace } from '../../../../models/store.ts';
import { Service } from '../../service.ts';
import { cert, cleanObject } from '../utils-service/imprint.ts';
import { sealedPart, withExtras } from './sealed-part.ts';
import { trustedSchemaURL } from './trusted-schema.ts';

/** An imprint of so many values is kept: anybody can send documents that take long to check, and they stay. */
const manyValues = 1000;

/** Checks certificates, identities, events and messages against their imprints on the chain. */
export class AuthenticityService extends Service<'configuration' | 'utils' | 'cache'> {
  /**
   * `data` is the document to show. If it is authentic, unsealed values that could mislead are left out. Fails for what
   * can't be a document.
   */
  async verify<Document extends IssuerDocument>(
    document: Document,
    imprint: string,
  ): Promise<{ data: Document; isAuthentic: boolean; isUnchecked?: boolean }> {
    const url = this.trustedSchemaURL(document);
    const schema = url && (await this.services.utils.fetchSchema(url).catch(() => undefined));
    const data = cleanObject(document);
    if (url && !schema) return { data, isAuthentic: false, isUnchecked: true };
    if (!schema || (await this.imprintOf(schema, data)) !== imprint) return { data, isAuthentic: false };
    return { data: withExtras(sealedPart(schema, data), data), isAuthentic: true };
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
    return sealedPart(await this.services.utils.fetchSchema(url), document);
  }

  /** Other schemas are not fetched: whoever writes the schema can give any content the imprint of the original. */
  private trustedSchemaURL({ $schema }: IssuerDocument): string | undefined {
    if (!$schema || typeof $schema !== 'string') throw new Error('The document names no JSON schema');
    const { trustedSchemas = [] } = this.services.configuration.zerlinConfiguration;
    return trustedSchemaURL($schema, [deployment.services.schemas, ...trustedSchemas]);
  }
}

/** A document can hold 1e999, which JSON would write like null. Its imprint is that of the text. */
const withInfinity = (_: string, value: unknown): unknown =>
  value === Infinity || value === -Infinity ? `${value}` : value;
