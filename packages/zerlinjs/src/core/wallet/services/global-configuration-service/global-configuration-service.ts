import type { ConsolidatedCertificateRequest } from '../../../../models/query.ts';
import { mergeQuery } from './merge-query.ts';

/** Holds the default query for reading certificates. */
export class GlobalConfigurationService {
  defaultQuery: ConsolidatedCertificateRequest = {
    isRequestable: true,
    content: true,
    issuer: { waitingIdentity: false, forceRefresh: false },
    owner: true,
    events: true,
    zerlinEvents: true,
    advanced: { languages: undefined },
    messageSenders: true,
    recover: false,
  };

  readonly setDefaultQuery = (defaultQuery: ConsolidatedCertificateRequest): this => {
    this.defaultQuery = { ...defaultQuery };
    return this;
  };

  readonly getMergedQuery = (query?: ConsolidatedCertificateRequest): ConsolidatedCertificateRequest =>
    mergeQuery(this.defaultQuery, query);
}
