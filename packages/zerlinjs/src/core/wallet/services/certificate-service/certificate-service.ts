import type {
  CertificateCreationData,
  CertificateCreationResult,
  CertificateSummary,
  CertificateUpdateData,
  IOwnerOf,
} from '../../../../models/certificate.ts';
import type { WriteMethod } from '../../../../models/contracts.ts';
import type { ContentDocument } from '../../../../models/documents.ts';
import type { CertificateLink } from '../../../../models/link.ts';
import type { ConsolidatedCertificateRequest } from '../../../../models/query.ts';
import type { SendResult } from '../../../../models/send-result.ts';
import { StoreNamespace } from '../../../../models/store.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { isUnset } from '../../../libs/addresses.ts';
import { storeAfterTransaction } from '../../../libs/store-after-transaction.ts';
import { mapWithLimit } from '../../../libs/promise/map-with-limit.ts';
import { runInQueue } from '../../../libs/promise/run-in-queue.ts';
import { Service } from '../../service.ts';
import {
  createCertificateRequestOwnershipLink,
  destroyCertificate,
  prepareOwnershipRequest,
  recoverCertificate,
  requestCertificateOwnership,
  setPassphrase,
  transfer,
  type AccessType,
} from './claim-and-transfer.ts';
import { getCertificate } from './get-certificate.ts';
import { isOnlyReserved } from './issuer-on-chain.ts';
import {
  createCertificate,
  createCertificatesBatch,
  hydrateTokenTransaction,
  reserveCertificateId,
  storeContent,
  updateCertificate,
} from './issuing.ts';
import { ownerOf } from './owner-of.ts';
import { getAvailableCertificateId, prepareHydrateToken, type PreparedCertificate } from './prepare-certificate.ts';

/** Concurrency limit: each certificate takes about ten requests, to the node and to its issuer. */
const certificatesAtOnce = 10;

/** Reads, issues, claims and transfers certificates. */
export class CertificateService extends Service<
  | 'chain'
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
  | 'diagnosis'
  | 'accessTokenValidator'
  | 'certificateUtils'
  | 'authentification'
  | 'ownChanges'
  | 'privacyGateway'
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

  /** `link` is a certificate link or an access token. */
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
    if (isUnset(wallet.address)) return [];
    const rules = { isKept: Array.isArray };
    return cache.get(
      StoreNamespace.certificateIds,
      wallet.address,
      proxy.getAllMyCertificateIds,
      verifyOwnership,
      rules,
    );
  };

  /** Latest first. */
  readonly getMyCertificates = async (
    query?: ConsolidatedCertificateRequest,
    verifyOwnership?: boolean,
  ): Promise<CertificateSummary[]> => {
    const ids = await this.getMyCertificateIds(verifyOwnership);
    const certificates = await mapWithLimit(ids, certificatesAtOnce, async (id) => {
      const certificate = await this.getCertificate(id, undefined, query);
      const isReserved = !certificate.issuer && (await isOnlyReserved(this.services, id).catch(() => false));
      return isReserved ? [] : [certificate];
    });
    return certificates.flat().reverse();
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

  /** Never fails: `address` is undefined when there is no owner or the lookup fails. */
  readonly ownerOf = (certificateId: ZerlinTokenId): Promise<IOwnerOf> => ownerOf(this.services, certificateId);

  readonly isCertificateOwnershipRequestable = (certificateId: ZerlinTokenId, passphrase?: string) =>
    this.services.certificateUtils.isCertificateOwnershipRequestable(certificateId, passphrase);

  /** Call it when the user may be about to claim: the claim then has nothing more to ask, and sends at once. */
  readonly prepareOwnershipRequest = (certificateId: ZerlinTokenId, passphrase: string): void =>
    prepareOwnershipRequest(this.services, certificateId, passphrase);

  /** Claims the certificate with its passphrase. Sends nothing if `beforeSending` rejects. */
  readonly requestCertificateOwnershipWithPassphrase = (
    certificateId: ZerlinTokenId,
    passphrase: string,
    beforeSending?: () => Promise<unknown>,
  ): Promise<SendResult> => requestCertificateOwnership(this.services, certificateId, passphrase, beforeSending);

  readonly setPassphrase = (certificateId: ZerlinTokenId, passphrase: string, type: AccessType): Promise<SendResult> =>
    setPassphrase(this.services, certificateId, passphrase, type);

  readonly createCertificateRequestOwnershipLink = (
    certificateId: ZerlinTokenId,
    passphrase?: string,
    customDeeplink?: string,
  ): Promise<CertificateLink> =>
    createCertificateRequestOwnershipLink(this.services, certificateId, passphrase, customDeeplink);

  readonly transfer = (certificateId: ZerlinTokenId, toAddress: string): Promise<SendResult> =>
    transfer(this.services, certificateId, toAddress);

  readonly destroyCertificate = (certificateId: ZerlinTokenId): Promise<SendResult> =>
    destroyCertificate(this.services, certificateId);

  readonly recoverCertificate = (certificateId: ZerlinTokenId): Promise<SendResult> =>
    recoverCertificate(this.services, certificateId);

  readonly isCertificateIdFree = (certificateId: ZerlinTokenId): Promise<boolean> =>
    this.services.certificateUtils.isCertificateIdFree(certificateId);

  readonly getAvailableCertificateId = (): Promise<number> => getAvailableCertificateId(this.services);

  readonly reserveCertificateId = (certificateId?: ZerlinTokenId, receiver?: string) =>
    reserveCertificateId(this.services, certificateId, receiver);

  readonly prepareHydrateToken = (certificate: CertificateCreationData): Promise<PreparedCertificate> =>
    prepareHydrateToken(this.services, certificate);

  readonly hydrateTokenTransaction = (prepared: PreparedCertificate): WriteMethod =>
    hydrateTokenTransaction(this.services, prepared);

  readonly customHydrateToken = (certificate: CertificateCreationData): Promise<CertificateCreationResult> =>
    createCertificate(this.services, certificate);

  readonly customHydrateTokenBatch = (certificates: (CertificateCreationData | undefined)[]): Promise<string> =>
    createCertificatesBatch(this.services, certificates);

  readonly createAndStoreCertificate = (
    certificate: CertificateCreationData,
    urlOfRPCServer?: string,
  ): Promise<CertificateCreationResult> =>
    storeAfterTransaction(
      this.services.privacyGateway.getZerlinPrivacyURLORFallback(urlOfRPCServer),
      () => this.customHydrateToken(certificate),
      ({ certificateId }, server) => this.storeContentInRPCServer(certificateId, certificate.content, server),
    );

  readonly storeContentInRPCServer = (certificateId: ZerlinTokenId, content?: ContentDocument, url?: string) =>
    storeContent(this.services, 'certificate.create', certificateId, content, url);

  readonly updateCertificate = (update: CertificateUpdateData): Promise<SendResult> =>
    updateCertificate(this.services, update);

  /** Updates of one certificate run in turn, or its server could keep the content that the chain has replaced. */
  readonly updateAndStoreCertificateContent = (
    { certificateId, content }: CertificateUpdateData,
    urlOfRPCServer?: string,
  ): Promise<SendResult> =>
    runInQueue(`update ${this.services.configuration.zerlinConfiguration.networkName}/${certificateId}`, () =>
      storeAfterTransaction(
        this.services.privacyGateway.getZerlinPrivacyURLORFallback(urlOfRPCServer),
        () => this.updateCertificate({ certificateId, content }),
        (_updated, server) => this.storeUpdateContentInRPCServer(certificateId, content, server),
      ),
    );

  readonly storeUpdateContentInRPCServer = (certificateId: ZerlinTokenId, content?: ContentDocument, url?: string) =>
    storeContent(this.services, 'update.create', certificateId, content, url);
}
