import type { ContentDocument } from '../../../../models/documents.ts';
import { TooLargeError } from '../../../libs/bounded-document.ts';
import { RpcRefusalError, isRefusedRead } from '../../../libs/http-client.ts';
import { deferRejection } from '../../../libs/promise/defer-rejection.ts';
import { withTimeout } from '../../../libs/promise/with-timeout.ts';
import type { Services } from '../../service.ts';
import type { Authentification } from '../zerlin-authentification-service/zerlin-authentification-service.ts';
import type { CertificateParameters } from './certificate-details.ts';

export interface ContentParameters extends Omit<CertificateParameters, 'passphrase'> {
  authentification: Promise<Authentification>;
  /** Public URL of the content, if the issuer published it. */
  certificateURI: string | Promise<string>;
}

interface FoundContent {
  /** Absent if the issuer's server has none. */
  document?: ContentDocument;
  /** Only what the server calls the latest version surely is. */
  mayBeOutdated: boolean;
}

/** Milliseconds after which the public copy is asked for too. An app may wait no longer than 30 s for the content. */
const serverTimeout = 8000;

/**
 * Checks the content that the issuer's server gives. If that fails or takes long, the public copy is read too, which can
 * be outdated: a copy that is not authentic counts only if there is nothing better, and is no verdict then.
 */
export async function getContent<Checked extends { isAuthentic: boolean }>(
  services: Services<'details' | 'cache'>,
  parameters: ContentParameters,
  check: (document?: ContentDocument) => Promise<Checked>,
): Promise<Checked & { isUnchecked?: boolean; isRefused?: boolean }> {
  const { cache, details } = services;
  const { certificateId, certificateURI } = parameters;
  let outdated: Checked | undefined;
  const readServer = () => getCertificateContentFromRPC(services, parameters);
  const fromServer = deferRejection(cache.unlessTooLarge(`certificate/${certificateId}`, readServer).then(judge));
  const published = deferRejection(readPublished().then(judge));
  return Promise.any([fromServer, published]).catch(async ({ errors }: AggregateError) => ({
    ...(outdated ?? (await check())),
    isUnchecked: true,
    ...(isRefusedRead(errors[0]) && { isRefused: true }),
  }));

  async function judge({ document, mayBeOutdated }: FoundContent): Promise<Checked> {
    const checked = await check(document);
    if (checked.isAuthentic || !mayBeOutdated) return checked;
    outdated ??= checked;
    throw new Error('This content is outdated');
  }

  async function readPublished(): Promise<FoundContent> {
    const isAnswered = await withTimeout(serverTimeout, fromServer).catch(throwIfTooLarge);
    if (isAnswered) throw new Error('The public copy is not needed');
    console.warn(`# ${certificateId} # Impossible to fetch content from RPC server`);
    const url = await certificateURI;
    console.warn(`# ${certificateId} # Fallback to simple http call ${url}`);
    try {
      const document = url && (await cache.unlessTooLarge(url, () => details.getCertificateContentFromHttp(url)));
      return { document: readDocument(document), mayBeOutdated: true };
    } catch (error) {
      console.warn(`# ${certificateId} # Impossible to fetch content of this certificate ${certificateId}`);
      throw error;
    }
  }
}

/** Calls `update.read`, and `certificate.read` only if that fails. An empty result is final. */
async function getCertificateContentFromRPC(
  { details }: Services<'details'>,
  { certificateId, query, ...parameters }: ContentParameters,
): Promise<FoundContent> {
  const endpoint = await details.getIssuerServer({ certificateId, query }).catch(() => undefined);
  if (endpoint === undefined) console.warn(`# ${await parameters.certificateURI} # failing to retrieve identity`);
  if (!endpoint) throw new Error(`The issuer of certificate ${certificateId} names no server`);
  const authentification = await parameters.authentification;
  let mayBeOutdated = false;
  const { result } = await details
    .updateCertificateContentReadRPC(endpoint, certificateId, authentification)
    .catch((error: unknown) => {
      throwIfTooLarge(error);
      // A server refuses this call for a certificate that was never updated.
      mayBeOutdated = !(error instanceof RpcRefusalError);
      return details.originalCertificateContentReadRPC(endpoint, certificateId, authentification);
    });
  return { document: result ? readDocument(result) : undefined, mayBeOutdated };
}

/** The issuer's other addresses are not tried then: they would serve the same. */
function throwIfTooLarge(error: unknown): void {
  if (error instanceof TooLargeError) throw error;
}

function readDocument(reply: unknown): ContentDocument {
  if (typeof reply !== 'object' || reply === null) throw new Error('This is no content');
  return reply as ContentDocument;
}
