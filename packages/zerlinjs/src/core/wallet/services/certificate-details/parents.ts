import type { CertificateContentSummary } from '../../../../models/certificate.ts';
import type { ContentDocument } from '../../../../models/documents.ts';
import { certificateParentMerger, hasParentCertificate } from '../../../libs/parent-certificates.ts';
import type { Services } from '../../service.ts';
import type { CertificateParameters } from './certificate-details.ts';

/** A certificate's content merged over that of its parent certificates. */
export async function getCertificateAndParentCertificate(
  { details, authentification }: Services<'details' | 'authentification'>,
  parameters: CertificateParameters,
  cycleGuard: ParentCycleGuard,
): Promise<CertificateContentSummary> {
  const own = await details.fetchCertificateContent(parameters);
  if (!own.raw || !hasParentCertificate(own.raw)) return own;

  const links = parentLinks(own.raw).map((link) => authentification.extractParametersFromZerlinLink(link, false));
  const parents = await cycleGuard.during(
    String(parameters.certificateId),
    links.map(({ certificateId }) => String(certificateId)),
    () =>
      Promise.all(
        links.map(({ certificateId, authentification: passphrase }) =>
          details.getCertificateContent({ certificateId, passphrase, query: parameters.query }),
        ),
      ),
  );
  return {
    ...own,
    isAuthentic: own.isAuthentic && parents.every(({ isAuthentic }) => isAuthentic),
    parents,
    data: certificateParentMerger([...parents, own].map(({ data }) => data)),
  };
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
    return from === to || (this.awaited.get(from) ?? []).some((parent) => this.dependsOn(parent, to));
  }
}
