import type { ConsolidatedCertificateRequest } from '../../../../models/query.ts';

type Options = Record<string, unknown>;

/** Merges a query over the default; parts that it doesn't name are off. An empty query gives the default. */
export function mergeQuery(
  defaultQuery: ConsolidatedCertificateRequest,
  query?: ConsolidatedCertificateRequest,
): ConsolidatedCertificateRequest {
  if (!query || Object.keys(query).length === 0) return defaultQuery;

  const asked = query as Options;
  return Object.fromEntries(
    Object.entries(defaultQuery).map(([part, standard]) => [
      part,
      part === 'advanced' ? { ...options(standard), ...options(asked[part]) } : mergePart(standard, asked[part]),
    ]),
  );
}

function mergePart(standard: unknown, asked: unknown): unknown {
  if (isOptions(asked)) return { ...options(standard), ...asked };
  if (!asked) return false;
  return isOptions(standard) ? standard : true;
}

const isOptions = (value: unknown): value is Options => typeof value === 'object' && value !== null;
const options = (value: unknown): Options => (isOptions(value) ? value : {});
