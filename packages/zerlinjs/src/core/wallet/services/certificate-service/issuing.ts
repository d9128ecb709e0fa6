import type {
  CertificateCreationData,
  CertificateCreationResult,
  CertificateUpdateData,
} from '../../../../models/certificate.ts';
import type { WriteMethod } from '../../../../models/contracts.ts';
import type { ContentDocument } from '../../../../models/documents.ts';
import type { SendResult } from '../../../../models/send-result.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import type { Services } from '../../service.ts';
import { BatchService } from '../batch-service/batch-service.ts';
import {
  getAvailableCertificateId,
  notAvailable,
  prepareHydrateToken,
  type PreparedCertificate,
} from './prepare-certificate.ts';

export type IssuingServices = Services<
  'certificateUtils' | 'chain' | 'configuration' | 'contracts' | 'diagnosis' | 'utils' | 'wallet'
>;

/** Reserves an id for a certificate whose content comes later. */
export async function reserveCertificateId(
  services: IssuingServices,
  certificateId?: ZerlinTokenId,
  receiver = services.wallet.address,
): Promise<SendResult & { certificateId: ZerlinTokenId }> {
  const { certificateUtils, contracts, diagnosis } = services;
  if (certificateId && !(await certificateUtils.isCertificateIdFree(certificateId))) throw notAvailable(certificateId);
  const id = certificateId || (await getAvailableCertificateId(services));
  try {
    return { ...(await contracts.storeContract.methods.reserveToken(id, receiver).send()), certificateId: id };
  } catch (error) {
    return diagnosis.rejectWithDiagnosis(
      [diagnosis.isStoreApprove(), diagnosis.isPOACredit(), diagnosis.isCertificateCredit()],
      error,
    );
  }
}

export async function createCertificate(
  services: IssuingServices,
  certificate: CertificateCreationData,
): Promise<CertificateCreationResult> {
  const { diagnosis, utils } = services;
  try {
    const prepared = await prepareHydrateToken(services, { ...certificate, uri: certificate.uri || '' });
    const sent = await hydrateTokenTransaction(services, prepared).send();
    const { certificateId, passphrase } = prepared;
    return { ...sent, passphrase, certificateId, deepLink: utils.createLink(certificateId, passphrase) };
  } catch (error) {
    const { certificateId } = certificate;
    return diagnosis.rejectWithDiagnosis(
      [
        diagnosis.isStoreApprove(),
        diagnosis.isPOACredit(),
        diagnosis.isCertificateCredit(),
        ...(certificateId ? [diagnosis.isCertificateIdExist(certificateId)] : []),
      ],
      error,
    );
  }
}

export function hydrateTokenTransaction(
  { configuration, contracts }: Services<'configuration' | 'contracts'>,
  prepared: PreparedCertificate,
): WriteMethod {
  return contracts.storeContract.methods.hydrateToken(
    prepared.certificateId,
    prepared.hash!,
    prepared.uri ?? '',
    prepared.encryptedInitialKey,
    prepared.tokenRecoveryTimestamp,
    prepared.sameRequestOwnershipPassphrase,
    configuration.zerlinConfiguration.brandDataHubReward.address,
  );
}

/** Sends the certificates that can be prepared, then throws an error listing the others, if any. */
export async function createCertificatesBatch(
  services: IssuingServices,
  certificates: readonly (CertificateCreationData | undefined)[],
): Promise<string> {
  const leftOut: string[] = [];
  // A list for this call alone: the wallet's own keeps what could not be sent, and other calls could add to it.
  const batch = new BatchService(services);
  const prepare = async (certificate: CertificateCreationData | undefined, position: number) => {
    if (!certificate) return;
    try {
      batch.addToBatch(hydrateTokenTransaction(services, await prepareHydrateToken(services, certificate)));
    } catch (error) {
      leftOut.push(`${certificate.certificateId ?? `entry ${position + 1}`}: ${(error as Error).message}`);
    }
  };
  await Promise.all(certificates.map(prepare));

  const result = await batch.executeBatch();
  if (leftOut.length) throw new Error(`These certificates were not created: ${leftOut.join('; ')}`);
  return result;
}

export async function updateCertificate(
  { configuration, contracts, diagnosis, utils }: IssuingServices,
  { certificateId, content, imprint }: CertificateUpdateData,
): Promise<SendResult> {
  const newImprint = imprint || (await utils.calculateImprint(content!));
  const { address } = configuration.zerlinConfiguration.brandDataHubReward;
  try {
    return await contracts.storeContract.methods.updateSmartAsset(certificateId, newImprint, address).send();
  } catch (error) {
    return diagnosis.rejectWithDiagnosis(
      [diagnosis.isStoreApprove(), diagnosis.isPOACredit(), diagnosis.isUpdateCertificateCredit()],
      error,
    );
  }
}

/** Uploads content to the issuer's RPC server. */
export async function storeContent(
  { http, privacyGateway }: Services<'http' | 'privacyGateway'>,
  method: 'certificate.create' | 'update.create',
  certificateId: ZerlinTokenId,
  content?: ContentDocument,
  url?: string,
) {
  const gateway = await privacyGateway.getZerlinPrivacyURLORFallback(url);
  return http.RPCCall(gateway, method, { certificateId, json: content });
}
