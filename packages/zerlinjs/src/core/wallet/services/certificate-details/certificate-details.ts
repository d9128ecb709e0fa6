import type { CertificateContentSummary } from '../../../../models/certificate.ts';
import type { IdentitySummary } from '../../../../models/identity.ts';
import type { ConsolidatedCertificateRequest } from '../../../../models/query.ts';
import { StoreNamespace } from '../../../../models/store.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { isAddress } from '../../../libs/addresses.ts';
import { isAuthentic } from '../../../libs/helpers.ts';
import type { RpcReply } from '../../../libs/http-client.ts';
import { Service } from '../../service.ts';
import type { CertificateSummaryBuilder } from '../certificate-service/certificate-summary.ts';
import type { Authentification } from '../zerlin-authentification-service/zerlin-authentification-service.ts';
import { fetchCertificateContent } from './fetch-certificate-content.ts';
import {
  getCertificateAndParentCertificate,
  ParentCycleGuard,
  TooManyParentsError,
  type ParentCounter,
} from './parents.ts';

export interface CertificateParameters {
  certificateId: ZerlinTokenId;
  /** Or an access token. */
  passphrase?: string;
  query?: ConsolidatedCertificateRequest;
}

/** A certificate's issuer, owner and content. */
export class CertificateDetails extends Service<
  | 'identities'
  | 'http'
  | 'contracts'
  | 'wallet'
  | 'authenticity'
  | 'cache'
  | 'authentification'
  | 'globalConfiguration'
  | 'proxy'
  | 'details'
> {
  private readonly cycleGuard = new ParentCycleGuard();

  /** Cached, because a certificate's issuer never changes. */
  readonly getIssuerAddress = (certificateId: ZerlinTokenId): Promise<string> =>
    this.services.cache.get(
      StoreNamespace.certificateIssuer,
      certificateId,
      () => this.services.contracts.smartAssetContract.methods.issuerOf(String(certificateId)).call(),
      false,
      { isKept: isAddress },
    );

  /** The URL of the server that has the certificate's documents, if any. Fails if the issuer's identity can't be read. */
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

  /** Cached by certificate id only: later calls get the first call's language, whichever they ask for. */
  readonly getCertificateContent = async (
    parameters: CertificateParameters,
    counter: ParentCounter = { asked: 0 },
  ): Promise<CertificateContentSummary> => {
    const { cache, globalConfiguration } = this.services;
    const { content } = globalConfiguration.getMergedQuery(parameters.query);
    const force = typeof content === 'object' && content.forceRefresh;

    const read = () => this.getCertificateAndParentCertificate(parameters, counter);
    // The server may refuse another reader, such as a hostile certificate that names this one with a wrong passphrase.
    const rules = { isKept: isAuthentic, sharedBy: credentialOf(parameters) };
    return cache
      .get(StoreNamespace.certificateContent, parameters.certificateId, read, force, rules)
      .catch((error: unknown) => {
        // Concurrent reads of one id are shared: a hostile certificate that names this one must not make it fail.
        const isOthersLimit = error instanceof TooManyParentsError && error.counter && error.counter !== counter;
        if (isOthersLimit) return this.getCertificateContent(parameters, counter);
        throw error;
      });
  };

  readonly getCertificateAndParentCertificate = (
    parameters: CertificateParameters,
    counter: ParentCounter = { asked: 0 },
  ): Promise<CertificateContentSummary> =>
    getCertificateAndParentCertificate(this.services, parameters, this.cycleGuard, counter);

  readonly fetchCertificateContent = (parameters: CertificateParameters): Promise<CertificateContentSummary> =>
    fetchCertificateContent(this.services, parameters);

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

/** What a certificate's content is read with: a passphrase or an access token. It is empty for the wallet's own key. */
export const credentialOf = ({ passphrase, query }: CertificateParameters): string =>
  passphrase ?? query?.advanced?.zerlinProofToken ?? '';
