import { deployment } from '@zerlin/deployment';
import type { IssuerDocument } from '../../../../models/documents.ts';
import { Service } from '../../service.ts';
import { cert, cleanObject } from '../utils-service/imprint.ts';
import { sealedPart, withExtras } from './sealed-part.ts';
import { trustedSchemaURL } from './trusted-schema.ts';

/** Checks certificates, identities, events and messages against their imprints on the chain. */
export class AuthenticityService extends Service<'configuration' | 'utils'> {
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
    if (url && !schema) return { data: cleanObject(document), isAuthentic: false, isUnchecked: true };
    if (!schema || (await cert(schema, document)) !== imprint) {
      return { data: cleanObject(document), isAuthentic: false };
    }
    return { data: withExtras(sealedPart(schema, document), document), isAuthentic: true };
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
