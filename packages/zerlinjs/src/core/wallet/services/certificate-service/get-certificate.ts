import type { CertificateSummary } from '../../../../models/certificate.ts';
import type { ConsolidatedCertificateRequest } from '../../../../models/query.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import type { Services } from '../../service.ts';
import { CertificateSummaryBuilder } from './certificate-summary.ts';

type Needed =
  | 'globalConfiguration'
  | 'details'
  | 'authorizations'
  | 'certificateUtils'
  | 'events'
  | 'contracts'
  | 'authentification';

/** Reads the requested parts in parallel. At the first failure, logs it and returns the parts read so far. */
export async function getCertificate(
  services: Services<Needed>,
  certificateId: ZerlinTokenId,
  passphrase?: string,
  request?: ConsolidatedCertificateRequest,
): Promise<CertificateSummary> {
  const { details, authorizations, certificateUtils, events, contracts, authentification } = services;
  const query = services.globalConfiguration.getMergedQuery(request);
  const summary = new CertificateSummaryBuilder().setCertificateId(certificateId);
  // An access token can read the content, but gives no key to claim or sign with.
  const isToken = Boolean(passphrase) && authentification.isZerlinAccessToken(passphrase!);
  const keyPhrase = isToken ? undefined : passphrase;

  const reads: Partial<Record<keyof ConsolidatedCertificateRequest, () => Promise<unknown>>> = {
    content: async () => summary.setContent(await details.getCertificateContent({ certificateId, passphrase, query })),
    owner: () => details.getCertificateOwner(certificateId, summary),
    issuer: async () => {
      const identity = await details.getCertificateIssuer({ certificateId, query });
      summary.setIssuer(identity.isAuthentic, identity.isApproved, identity.imprint, identity);
    },
    messageSenders: async () =>
      summary.setMessageSenders(await authorizations.getMessageSenders({ certificateId, query })),
    isRequestable: async () => {
      const { isTrue } = await certificateUtils.isCertificateOwnershipRequestable(certificateId, keyPhrase);
      summary.setIsRequestable(isTrue);
    },
    events: async () => summary.setEvents(await events.getCertificateTransferEvents({ certificateId, query })),
    zerlinEvents: async () =>
      summary.setZerlinEvents(await events.getCertificateZerlinEvents({ certificateId, passphrase: keyPhrase, query })),
    recover: async () => {
      const date = Number(await contracts.smartAssetContract.methods.tokenRecoveryDate(certificateId).call());
      summary.setRecover({ isRecoverable: Date.now() / 1000 < date, timestamp: date * 1000 });
    },
  };

  const asked = (Object.keys(reads) as (keyof typeof reads)[]).filter((part) => query[part]);
  try {
    await Promise.all(asked.map((part) => reads[part]!()));
  } catch (error) {
    console.error(error);
  }
  return summary.build();
}
