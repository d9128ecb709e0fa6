import type { CertificateContentSummary } from '../../../../models/certificate.ts';
import type { IdentitySummary } from '../../../../models/identity.ts';
import type { ConsolidatedCertificateRequest } from '../../../../models/query.ts';
import { StoreNamespace } from '../../../../models/store.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { isAddress, isUnset } from '../../../libs/addresses.ts';
import { isAuthentic } from '../../../libs/helpers.ts';
import type { RpcReply } from '../../../libs/http-client.ts';
import { withTimeout } from '../../../libs/promise/with-timeout.ts';
import { Service } from '../../service.ts';
import type { CertificateSummaryBuilder } from '../certificate-service/certificate-summary.ts';
import { issuerOnChain } from '../certificate-service/issuer-on-chain.ts';
import type { Authentification } from '../zerlin-authentification-service/zerlin-authentification-service.ts';
import {
  credentialOf,
  fetchCertificateContent,
  imprintOf,
  summaryOf,
  type OwnContent,
} from './fetch-certificate-content.ts';
import { mergeWithParents, type ParentCounter } from './parents.ts';

/** Milliseconds for which cached content waits to learn whether it is the latest. */
const checkTimeout = 8000;

export interface CertificateParameters {
  certificateId: ZerlinTokenId;
  /** A passphrase or an access token. */
  passphrase?: string;
  query?: ConsolidatedCertificateRequest;
}

/** A certificate's issuer, owner and content. */
export class CertificateDetails extends Service<
  | 'identities'
  | 'http'
  | 'chain'
  | 'contracts'
  | 'wallet'
  | 'authenticity'
  | 'cache'
  | 'authentification'
  | 'globalConfiguration'
  | 'proxy'
  | 'details'
> {
  /** Cached, because a certificate's issuer never changes. */
  readonly getIssuerAddress = (certificateId: ZerlinTokenId): Promise<string> =>
    this.services.cache.get(
      StoreNamespace.certificateIssuer,
      certificateId,
      () => issuerOnChain(this.services, certificateId),
      false,
      { isKept: (issuer) => isAddress(issuer) && !isUnset(issuer as string) },
    );

  /** The URL of the server that has the certificate's documents, as `IdentityService.getServer` gives it. */
  readonly getIssuerServer = async ({ certificateId, query }: CertificateParameters): Promise<string | undefined> => {
    if (typeof query?.issuer === 'object' && query.issuer.rpcURI) return query.issuer.rpcURI;
    const address = await this.getIssuerAddress(certificateId);
    return this.services.identities.getServer({ address, query });
  };

  readonly fetchCertificateIssuer = async (parameters: CertificateParameters): Promise<IdentitySummary> => {
    const address = await this.getIssuerAddress(parameters.certificateId);
    return this.services.identities.getIdentity({ ...parameters, address });
  };

  readonly getCertificateIssuer = this.fetchCertificateIssuer;

  readonly getCertificateOwner = async (
    certificateId: ZerlinTokenId,
    builder?: CertificateSummaryBuilder,
  ): Promise<string> => {
    const owner = await this.services.proxy.ownerOf(String(certificateId));
    builder?.setOwner(owner, this.services.wallet.address);
    return owner;
  };

  /** In the languages that the query names. */
  readonly getCertificateContent = async (
    parameters: CertificateParameters,
    counter?: ParentCounter,
    children?: readonly string[],
  ): Promise<CertificateContentSummary> =>
    mergeWithParents(this.services, parameters, await this.getOwnContent(parameters), counter, children);

  /** Bypasses the cache, but for the parents. */
  readonly getCertificateAndParentCertificate = async (
    parameters: CertificateParameters,
  ): Promise<CertificateContentSummary> =>
    mergeWithParents(this.services, parameters, await fetchCertificateContent(this.services, parameters));

  /** Bypasses the cache, and leaves the parents out. */
  readonly fetchCertificateContent = async (parameters: CertificateParameters): Promise<CertificateContentSummary> =>
    summaryOf(await fetchCertificateContent(this.services, parameters), parameters.query);

  /** Cached with all its translations, so that any language can be chosen later. */
  private async getOwnContent(parameters: CertificateParameters): Promise<OwnContent> {
    const { cache, globalConfiguration } = this.services;
    const { certificateId, query } = parameters;
    const { content } = globalConfiguration.getMergedQuery(query);
    const { forceRefresh, refreshIfChanged } = typeof content === 'object' ? content : {};
    const kept = refreshIfChanged
      ? await cache.find<OwnContent>(StoreNamespace.certificateContent, certificateId, isKept)
      : undefined;
    if (kept && (await this.isLatest(certificateId, kept))) return kept;

    const read = () => fetchCertificateContent(this.services, parameters);
    // The server may refuse another reader, such as a hostile certificate that names this one with a wrong passphrase.
    const rules = { isKept, sharedBy: credentialOf(parameters) };
    return cache.get(StoreNamespace.certificateContent, certificateId, read, forceRefresh || !!kept, rules);
  }

  /**
   * Many certificates are asked about in one request, unless the node refuses that. Without an answer the cached content
   * still holds.
   */
  private isLatest(certificateId: ZerlinTokenId, { imprint }: OwnContent): Promise<boolean> {
    const { chain, contracts } = this.services;
    const question = imprintOf(contracts, certificateId);
    const answer = chain.web3.callTogether(question).catch(() => question.call());
    return withTimeout(checkTimeout, answer).then(
      (latest) => latest === imprint,
      () => true,
    );
  }

  readonly updateCertificateContentReadRPC = (
    endpoint: string,
    certificateId: ZerlinTokenId,
    authentification: Authentification,
  ): Promise<RpcReply> => this.services.http.RPCCall(endpoint, 'update.read', { certificateId, authentification });

  readonly originalCertificateContentReadRPC = (
    endpoint: string,
    certificateId: ZerlinTokenId,
    authentification: Authentification,
  ): Promise<RpcReply> => this.services.http.RPCCall(endpoint, 'certificate.read', { certificateId, authentification });

  readonly getCertificateContentFromHttp = (url: string): Promise<unknown> => this.services.http.fetchDocument(url);
}

/** Earlier versions kept contents in one language and merged with their parents'. */
const isKept = (content: unknown): boolean => isAuthentic(content) && !('isRawAuthentic' in (content as object));
