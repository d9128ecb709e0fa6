import { yieldToEventLoop } from '@quillon/cert';
import type { CertificateContentSummary } from '../../../../models/certificate.ts';
import type { ContentDocument } from '../../../../models/documents.ts';
import type { ConsolidatedCertificateRequest } from '../../../../models/query.ts';
import { certificateParentMerger, hasParentCertificate } from '../../../libs/parent-certificates.ts';
import { mapWithLimit } from '../../../libs/promise/map-with-limit.ts';
import type { Services } from '../../service.ts';
import { withExtras } from '../authenticity-service/sealed-part.ts';
import type { CertificateParameters } from './certificate-details.ts';
import { summaryOf, translateAndSort, type OwnContent } from './fetch-certificate-content.ts';

/** The limit on the parents of one read, counting all levels and repeats. Real certificates have only a few. */
const maxParents = 50;

/** In characters, of all parents' contents together. Each alone may have millions. */
const maxLength = 16_000_000;
/** Concurrency limit: what is being read comes on top of `maxLength`. */
const parentsAtOnce = 5;

/** Counts the parents that one read has asked for so far, on all levels. */
export interface ParentCounter {
  asked: number;
  /** How long their contents are together, in characters. Absent before the first. */
  length?: number;
  /** What `mergeSealed` gave by `raw`, so that each level of a chain of parents does not merge all the others again. */
  sealed?: Map<ContentDocument, ContentDocument>;
}

/** Merges a certificate's content over that of its parent certificates, in the languages that the query names. */
export async function mergeWithParents(
  services: Services<'details' | 'authentification' | 'authenticity'>,
  { certificateId, query }: CertificateParameters,
  content: OwnContent,
  counter: ParentCounter = { asked: 0 },
  children: readonly string[] = [],
): Promise<CertificateContentSummary> {
  const { details, authentification } = services;
  const own = summaryOf(content, query);
  if (own.raw && counter.asked) counter.length = (counter.length ?? 0) + JSON.stringify(own.raw).length;
  assertShort();
  // Not from `raw`: a server can add parents that the imprint does not cover.
  if (!content.data || !hasParentCertificate(content.data)) return own;

  const links = parentLinks(content.data);
  counter.asked += links.length;
  if (counter.asked > maxParents) throw tooManyParents();

  const family = [...children, String(certificateId)];
  const named = links.map((link): CertificateParameters => {
    const parent = authentification.extractParametersFromZerlinLink(link, false);
    if (family.includes(String(parent.certificateId)))
      throw new Error(`Certificate ${certificateId} is a part of itself`);
    return { certificateId: parent.certificateId, passphrase: parent.authentification, query };
  });
  const parents = await mapWithLimit(named, parentsAtOnce, (parent) => {
    assertShort();
    return details.getCertificateContent(parent, counter, family);
  });
  const parts = [own, ...parents];
  const isAuthentic = parts.every((part) => part.isAuthentic);
  // One part that is not authentic decides, also while another could not be read.
  const isUnchecked = (!isAuthentic && parts.every((part) => part.isAuthentic || part.isUnchecked)) || undefined;
  const summary = { ...own, isAuthentic, isUnchecked, parents };

  const merged = await mergeInPieces([...parents, own].map(({ data }) => data));
  // In `merged`, an unsealed member of one certificate may have replaced a sealed member of another.
  const data = isAuthentic ? withExtras(await mergeSealed(services, summary, query, counter), merged) : merged;
  return { ...summary, data };

  function assertShort(): void {
    if (counter.length && counter.length > maxLength) throw tooManyParents();
  }

  function tooManyParents(): Error {
    return new Error(
      `The read of certificate ${certificateId} takes more than ${maxParents} parents, or too large ones`,
    );
  }
}

/** Merges only the sealed values of an authentic certificate and its parents. */
async function mergeSealed(
  services: Services<'authenticity'>,
  { raw, parents = [] }: CertificateContentSummary,
  query: ConsolidatedCertificateRequest | undefined,
  counter: ParentCounter,
): Promise<ContentDocument> {
  const known = (counter.sealed ??= new Map());
  if (!known.has(raw!)) {
    const inherited = await Promise.all(parents.map((parent) => mergeSealed(services, parent, query, counter)));
    const own = translateAndSort(await services.authenticity.sealedPartOf(raw!), query);
    known.set(raw!, await mergeInPieces([...inherited, own]));
  }
  return certificateParentMerger([known.get(raw!)]); // a copy: callers may change it
}

/** Merges one content after the other, so that many large ones do not hold up the page. */
async function mergeInPieces(contents: readonly (ContentDocument | undefined)[]): Promise<ContentDocument> {
  let merged = certificateParentMerger([]);
  for (const content of contents) {
    merged = certificateParentMerger([merged, content]);
    await yieldToEventLoop();
  }
  return merged;
}

const parentLinks = ({ parentCertificates = [] }: ContentDocument): string[] =>
  [...parentCertificates].sort(byType).map(({ zerlinLink }) => zerlinLink);

const byType = (left: { type: string }, right: { type: string }): number =>
  Number(left.type > right.type) - Number(left.type < right.type);
