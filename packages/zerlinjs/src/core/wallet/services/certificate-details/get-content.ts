import type { ContentDocument } from '../../../../models/documents.ts';
import type { RpcReply } from '../../../libs/http-client.ts';
import type { Services } from '../../service.ts';
import type { Authentification } from '../zerlin-authentification-service/zerlin-authentification-service.ts';
import type { CertificateParameters } from './certificate-details.ts';

export interface ContentParameters extends Omit<CertificateParameters, 'passphrase'> {
  authentification: Authentification;
  /** Public URL of the content, if the issuer published it. */
  certificateURI: string | Promise<string>;
}

/** The content from the issuer's RPC server or, if that fails, from the public URL; undefined if neither has it. */
export async function getContent(
  services: Services<'details' | 'identities'>,
  parameters: ContentParameters,
): Promise<ContentDocument | undefined> {
  const { certificateId, certificateURI } = parameters;
  try {
    return await getCertificateContentFromRPC(services, parameters);
  } catch {
    console.warn(`# ${certificateId} # Impossible to fetch content from RPC server`);
  }
  const url = await certificateURI;
  console.warn(`# ${certificateId} # Fallback to simple http call ${url}`);
  try {
    return readDocument(url && (await services.details.getCertificateContentFromHttp(url)));
  } catch {
    console.warn(`# ${certificateId} # Impossible to fetch content of this certificate ${certificateId}`);
    return undefined;
  }
}

/** Calls `update.read`, and `certificate.read` only if that fails. An empty result is final. */
export async function getCertificateContentFromRPC(
  { details, identities }: Services<'details' | 'identities'>,
  { authentification, certificateURI, ...parameters }: ContentParameters,
): Promise<ContentDocument | undefined> {
  const { certificateId, query } = parameters;
  const endpoint = await findEndpoint();
  const { result } = await readUpdate().catch(() =>
    details.originalCertificateContentReadRPC(endpoint, certificateId, authentification),
  );
  return result ? readDocument(result) : undefined;

  async function findEndpoint(): Promise<string> {
    if (typeof query?.issuer === 'object' && query.issuer.rpcURI) return query.issuer.rpcURI;
    const address = await details.getIssuerAddress(certificateId);
    const { data } = await identities.getIdentity({ ...parameters, address });
    if (!data) console.warn(`# ${await certificateURI} # failing to retrieve identity`);
    if (!data?.rpcEndpoint) throw new Error(`The issuer ${address} names no server`);
    return data.rpcEndpoint;
  }

  function readUpdate(): Promise<RpcReply> {
    return details.updateCertificateContentReadRPC(endpoint, certificateId, authentification);
  }
}

function readDocument(reply: unknown): ContentDocument {
  if (typeof reply !== 'object' || reply === null) throw new Error('This is no content');
  return reply as ContentDocument;
}
