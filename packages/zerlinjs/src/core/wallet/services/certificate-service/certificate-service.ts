import type { CertificateSummary, IOwnerOf } from '../../../../models/certificate.ts';
import type { ConsolidatedCertificateRequest } from '../../../../models/query.ts';
import { StoreNamespace } from '../../../../models/store.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { sideBySide } from '../../../libs/side-by-side.ts';
import { Service } from '../../service.ts';
import { getCertificate } from './get-certificate.ts';

/** Each certificate takes about ten requests, to the node and to its issuer. */
const certificatesAtOnce = 10;

/** Reading, issuing, claiming and passing on certificates. */
export class CertificateService extends Service<
  | 'utils'
  | 'http'
  | 'configuration'
  | 'contracts'
  | 'details'
  | 'wallet'
  | 'events'
  | 'authorizations'
  | 'globalConfiguration'
  | 'cache'
  | 'batches'
  | 'diagnosis'
  | 'accessTokenValidator'
  | 'certificateUtils'
  | 'authentification'
  | 'proxy'
> {
  /** Never fails: parts that could not be read are absent. */
  readonly getCertificate = (
    certificateId: ZerlinTokenId,
    passphrase?: string,
    query?: ConsolidatedCertificateRequest,
  ): Promise<CertificateSummary> => getCertificate(this.services, certificateId, passphrase, query);

  readonly getCertificateFromZerlinAccessToken = (
    token: string,
    query: ConsolidatedCertificateRequest = {},
  ): Promise<CertificateSummary> => {
    const { subId } = this.services.accessTokenValidator.decodeZerlinAccessToken(token).payload;
    const advanced = { ...query.advanced, zerlinProofToken: token };
    return this.getCertificate(subId!, undefined, { ...query, advanced });
  };

  /** Of a certificate link or an access token. */
  readonly getCertificateFromLink = (
    link: string,
    query?: ConsolidatedCertificateRequest,
  ): Promise<CertificateSummary> => {
    const parameters = this.services.authentification.extractParametersFromZerlinLink(link);
    return this.getCertificate(parameters.certificateId, parameters.authentification, query);
  };

  /** From the cache, unless ownership is to be verified. */
  readonly getMyCertificateIds = async (verifyOwnership = false): Promise<ZerlinTokenId[]> => {
    const { wallet, cache, proxy } = this.services;
    if (!BigInt(wallet.address)) return [];
    return cache.get(StoreNamespace.certificateIds, wallet.address, proxy.getAllMyCertificateIds, verifyOwnership);
  };

  /** Latest first. */
  readonly getMyCertificates = async (
    query?: ConsolidatedCertificateRequest,
    verifyOwnership?: boolean,
  ): Promise<CertificateSummary[]> => {
    const ids = await this.getMyCertificateIds(verifyOwnership);
    const certificates = await sideBySide(ids, certificatesAtOnce, (id) => this.getCertificate(id, undefined, query));
    return certificates.reverse();
  };

  /** By the issuer's address. */
  readonly getMyCertificatesGroupByIssuer = async (
    query?: ConsolidatedCertificateRequest,
  ): Promise<Map<string, CertificateSummary[]>> => {
    const groups = new Map<string, CertificateSummary[]>();
    for (const certificate of await this.getMyCertificates(query)) {
      if (!certificate.issuer) throw new Error(`The issuer of certificate ${certificate.certificateId} is not known`);
      const { address } = certificate.issuer.identity;
      groups.set(address, [...(groups.get(address) ?? []), certificate]);
    }
    return groups;
  };

  /** Never fails: without an owner, or when nobody can tell, there is no address. */
  readonly ownerOf = async (certificateId: ZerlinTokenId): Promise<IOwnerOf> => {
    const { proxy, wallet } = this.services;
    try {
      const address = await proxy.ownerOf(certificateId);
      return { address, hasOwner: true, isOwner: address.toLowerCase() === wallet.address.toLowerCase() };
    } catch {
      return { address: undefined, hasOwner: false, isOwner: false };
    }
  };

  readonly isCertificateOwnershipRequestable = (certificateId: ZerlinTokenId, passphrase?: string) =>
    this.services.certificateUtils.isCertificateOwnershipRequestable(certificateId, passphrase);
}
