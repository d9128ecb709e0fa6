import type { CertificateContentSummary } from '../../../../models/certificate.ts';
import type { ContentDocument } from '../../../../models/documents.ts';
import type { ConsolidatedCertificateRequest } from '../../../../models/query.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { certificateParentMerger, hasParentCertificate } from '../../../libs/parent-certificates.ts';
import type { Services } from '../../service.ts';
import { withExtras } from '../authenticity-service/sealed-part.ts';
import type { CertificateParameters } from './certificate-details.ts';
import { translateAndSort } from './fetch-certificate-content.ts';

/** Of one read, on all levels and with repeats. Real certificates have a few; each costs requests and memory. */
const maxParents = 50;

/** Counts the parents that one read has asked for so far, on all levels. */
export interface ParentCounter {
  asked: number;
}

/** A certificate's content merged over that of its parent certificates. */
export async function getCertificateAndParentCertificate(
  services: Services<'details' | 'authentification' | 'authenticity'>,
  parameters: CertificateParameters,
  cycleGuard: ParentCycleGuard,
  counter: ParentCounter = { asked: 0 },
): Promise<CertificateContentSummary> {
  const { details, authentification, authenticity } = services;
  const { certificateId, query } = parameters;
  const own = await details.fetchCertificateContent(parameters);
  if (!own.raw || !hasParentCertificate(own.raw)) return own;

  const links = parentLinks(own.isRawAuthentic ? await authenticity.sealedPartOf(own.raw) : own.raw);
  if (!links.length) return own;
  assertFewParents(certificateId, (counter.asked += links.length));

  const named = links.map((link) => authentification.extractParametersFromZerlinLink(link, false));
  const parents = await cycleGuard.during(
    String(certificateId),
    named.map((parent) => String(parent.certificateId)),
    () =>
      Promise.all(
        named.map(({ certificateId, authentification: passphrase }) =>
          details.getCertificateContent({ certificateId, passphrase, query }, counter),
        ),
      ),
  );
  const isAuthentic = own.isAuthentic && parents.every(({ isAuthentic }) => isAuthentic);
  const summary = { ...own, isAuthentic, parents };
  // A parent from the cache brings parents of its own, which the counter has not seen.
  assertFewParents(certificateId, countParents(summary));

  const merged = certificateParentMerger([...parents, own].map(({ data }) => data));
  // In `merged`, an unsealed member of one certificate may have replaced a sealed member of another.
  return { ...summary, data: isAuthentic ? withExtras(await mergeSealed(services, summary, query), merged) : merged };
}

/** Merges only the sealed values of an authentic certificate and its parents. */
async function mergeSealed(
  services: Services<'authenticity'>,
  { raw, parents = [] }: CertificateContentSummary,
  query?: ConsolidatedCertificateRequest,
): Promise<ContentDocument> {
  const inherited = await Promise.all(parents.map((parent) => mergeSealed(services, parent, query)));
  const own = translateAndSort(await services.authenticity.sealedPartOf(raw!), query);
  return certificateParentMerger([...inherited, own]);
}

const countParents = ({ parents = [] }: CertificateContentSummary): number =>
  parents.reduce((count, parent) => count + 1 + countParents(parent), 0);

function assertFewParents(certificateId: ZerlinTokenId, count: number): void {
  if (count > maxParents) throw new Error(`Certificate ${certificateId} has more than ${maxParents} parents`);
}

const parentLinks = ({ parentCertificates = [] }: ContentDocument): string[] =>
  [...parentCertificates].sort(byType).map(({ zerlinLink }) => zerlinLink);

const byType = (left: { type: string }, right: { type: string }): number =>
  Number(left.type > right.type) - Number(left.type < right.type);

/** Tracks which certificates are waiting for which parents, and throws on a cycle, which would deadlock. */
export class ParentCycleGuard {
  private readonly awaited = new Map<string, readonly string[]>();

  async during<Result>(certificate: string, parents: readonly string[], read: () => Promise<Result>): Promise<Result> {
    // Only canonical decimal ids: other spellings of an id ("007") would escape the cycle check.
    const wrong = parents.find((parent) => !/^(0|[1-9]\d*)$/.test(parent) || this.dependsOn(parent, certificate));
    if (wrong !== undefined) throw new Error(`Certificate ${certificate} can’t be a part of ${wrong}`);

    this.awaited.set(certificate, parents);
    try {
      return await read();
    } finally {
      this.awaited.delete(certificate);
    }
  }

  private dependsOn(from: string, to: string): boolean {
    const reached = new Set([from]); // the loop also visits what is added to it, each once
    for (const certificate of reached) this.awaited.get(certificate)?.forEach((parent) => reached.add(parent));
    return reached.has(to);
  }
}
