import { yieldToEventLoop } from '@quillon/cert';
import type { CertificateContentSummary } from '../../../../models/certificate.ts';
import type { ContentDocument } from '../../../../models/documents.ts';
import type { ConsolidatedCertificateRequest } from '../../../../models/query.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { certificateParentMerger, hasParentCertificate } from '../../../libs/parent-certificates.ts';
import { mapWithLimit } from '../../../libs/promise/map-with-limit.ts';
import type { Services } from '../../service.ts';
import { withExtras } from '../authenticity-service/sealed-part.ts';
import { credentialOf, type CertificateParameters } from './certificate-details.ts';
import { translateAndSort } from './fetch-certificate-content.ts';

/** The limit on the parents of one read, counting all levels and repeats. Real certificates have only a few. */
const maxParents = 50;

/** In characters, of all parents' contents together. Each alone may have millions. */
const maxLength = 16_000_000;
/** Concurrency limit: what is being read comes on top of `maxLength`. */
const parentsAtOnce = 5;

/** Counts the parents that one read has asked for so far, on all levels. */
export interface ParentCounter {
  asked: number;
  /** Of their contents together, in characters. Absent before the first. */
  length?: number;
}

export class TooManyParentsError extends Error {
  /** The counter that ran over the limit. It may belong to the read of a child, so this certificate may be fine. */
  readonly counter?: ParentCounter;

  constructor(certificateId: ZerlinTokenId, counter?: ParentCounter) {
    super(`The read of certificate ${certificateId} takes more than ${maxParents} parents, or too large ones`);
    this.counter = counter;
  }
}

/** A certificate's content merged over that of its parent certificates. */
export async function getCertificateAndParentCertificate(
  services: Services<'details' | 'authentification' | 'authenticity'>,
  parameters: CertificateParameters,
  cycleGuard: ParentCycleGuard,
  counter: ParentCounter,
): Promise<CertificateContentSummary> {
  const { details, authentification, authenticity } = services;
  const { certificateId, query } = parameters;
  assertShort();
  const own = await details.fetchCertificateContent(parameters);
  if (own.raw && counter.asked) counter.length = (counter.length ?? 0) + JSON.stringify(own.raw).length;
  assertShort();
  if (!own.raw || !hasParentCertificate(own.raw)) return own;

  const links = parentLinks(own.isRawAuthentic ? await authenticity.sealedPartOf(own.raw) : own.raw);
  if (!links.length) return own;
  counter.asked += links.length;
  if (counter.asked > maxParents) throw new TooManyParentsError(certificateId, counter);

  const named = links.map((link): CertificateParameters => {
    const parent = authentification.extractParametersFromZerlinLink(link, false);
    return { certificateId: parent.certificateId, passphrase: parent.authentification, query };
  });
  const parents = await cycleGuard.during(parameters, named, () =>
    mapWithLimit(named, parentsAtOnce, (parent) => details.getCertificateContent(parent, counter)),
  );
  const parts = [own, ...parents];
  const isAuthentic = parts.every((part) => part.isAuthentic);
  // One part that is not authentic decides, also while another could not be read.
  const isUnchecked = (!isAuthentic && parts.every((part) => part.isAuthentic || part.isUnchecked)) || undefined;
  const summary = { ...own, isAuthentic, isUnchecked, parents };
  // A parent from the cache brings parents of its own, which the counter has not seen.
  if (countParents(summary) > maxParents) throw new TooManyParentsError(certificateId);

  const merged = await mergeInPieces([...parents, own].map(({ data }) => data));
  // In `merged`, an unsealed member of one certificate may have replaced a sealed member of another.
  return { ...summary, data: isAuthentic ? withExtras(await mergeSealed(services, summary, query), merged) : merged };

  function assertShort(): void {
    if (counter.length && counter.length > maxLength) throw new TooManyParentsError(certificateId, counter);
  }
}

/** Caches `mergeSealed` by `raw`, so that each level of a chain of parents does not merge all the others again. */
const sealedContents = new WeakMap<ContentDocument, ContentDocument>();

/** Merges only the sealed values of an authentic certificate and its parents. */
async function mergeSealed(
  services: Services<'authenticity'>,
  { raw, parents = [] }: CertificateContentSummary,
  query?: ConsolidatedCertificateRequest,
): Promise<ContentDocument> {
  if (!sealedContents.has(raw!)) {
    const inherited = await Promise.all(parents.map((parent) => mergeSealed(services, parent, query)));
    const own = translateAndSort(await services.authenticity.sealedPartOf(raw!), query);
    sealedContents.set(raw!, await mergeInPieces([...inherited, own]));
  }
  return certificateParentMerger([sealedContents.get(raw!)]); // a copy: callers may change it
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

const countParents = ({ parents = [] }: CertificateContentSummary): number =>
  parents.reduce((count, parent) => count + 1 + countParents(parent), 0);

const parentLinks = ({ parentCertificates = [] }: ContentDocument): string[] =>
  [...parentCertificates].sort(byType).map(({ zerlinLink }) => zerlinLink);

const byType = (left: { type: string }, right: { type: string }): number =>
  Number(left.type > right.type) - Number(left.type < right.type);

/** Tracks which reads are waiting for which parents, and throws on a cycle, which would deadlock. */
export class ParentCycleGuard {
  private readonly awaited = new Map<string, readonly string[]>();

  async during<Result>(
    certificate: CertificateParameters,
    parents: readonly CertificateParameters[],
    read: () => Promise<Result>,
  ): Promise<Result> {
    const key = keyOf(certificate);
    // Only canonical decimal ids: other spellings of an id ("007") would escape the cycle check.
    const isWrong = (parent: CertificateParameters) =>
      !/^(0|[1-9]\d*)$/.test(String(parent.certificateId)) || this.dependsOn(keyOf(parent), key);
    const wrong = parents.find(isWrong);
    if (wrong) throw new Error(`Certificate ${certificate.certificateId} can’t be a part of ${wrong.certificateId}`);

    this.awaited.set(key, parents.map(keyOf));
    try {
      return await read();
    } finally {
      this.awaited.delete(key);
    }
  }

  private dependsOn(from: string, to: string): boolean {
    const reached = new Set([from]); // the loop also visits what is added to it, each once
    for (const certificate of reached) this.awaited.get(certificate)?.forEach((parent) => reached.add(parent));
    return reached.has(to);
  }
}

/** Two reads of one certificate share a fetch if their credentials are the same, so only these can wait for each other. */
const keyOf = (parameters: CertificateParameters): string => `${parameters.certificateId} ${credentialOf(parameters)}`;
