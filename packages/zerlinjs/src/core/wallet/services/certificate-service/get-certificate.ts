import type { CertificateSummary } from '../../../../models/certificate.ts';
import type { ConsolidatedCertificateRequest } from '../../../../models/query.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { withTimeout } from '../../../libs/promise/with-timeout.ts';
import { serverClock } from '../../../libs/server-clock.ts';
import type { Services } from '../../service.ts';
import { CertificateSummaryBuilder } from './certificate-summary.ts';
import { NoIssuerError, isOnlyReserved } from './issuer-on-chain.ts';
import { ownerOf } from './owner-of.ts';

type Needed =
  | 'chain'
  | 'globalConfiguration'
  | 'details'
  | 'authorizations'
  | 'certificateUtils'
  | 'events'
  | 'contracts'
  | 'authentification'
  | 'proxy'
  | 'wallet';

/**
 * Milliseconds for each part. The documents may take several servers; what only the chain or the indexing service knows
 * must not hold up for long what lies on the phone. An app may wait no longer than 30 s for all.
 */
const [longLimit, shortLimit] = [28_000, 12_000];
const documents: ReadonlySet<string> = new Set(['content', 'issuer', 'events', 'zerlinEvents']);

/**
 * Reads the requested parts in parallel. A part that can't be read in time is logged, and absent. An id that is only
 * reserved is no certificate, so it has no owner.
 */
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
    content: async () => {
      const content = await details.getCertificateContent({ certificateId, passphrase, query });
      summary.setContent(content);
      if (!passphrase || !content.isRefused) return;
      // A code opens nothing any more once it has been used or replaced. The owner needs none.
      const { isOwner } = await withTimeout(shortLimit, ownerOf(services, certificateId));
      if (isOwner) summary.setContent(await details.getCertificateContent({ certificateId, query }));
    },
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
      summary.setRecover({ isRecoverable: serverClock.now() / 1000 < date, timestamp: date * 1000 });
    },
  };

  const asked = (Object.keys(reads) as (keyof typeof reads)[]).filter((part) => query[part]);
  const failed = new Map<string, unknown>();
  await Promise.all(
    asked.map((part) =>
      withTimeout(documents.has(part) ? longLimit : shortLimit, reads[part]!()).catch((error: unknown) => {
        console.error(error);
        failed.set(part, error);
      }),
    ),
  );
  const certificate = summary.build();
  // Half a history would pass for a whole one: its list of the events that were not read is empty.
  if (failed.has('events') || failed.has('zerlinEvents')) delete certificate.events;
  if (certificate.owner && failed.get('issuer') instanceof NoIssuerError) {
    const isReserved = withTimeout(shortLimit, isOnlyReserved(services, certificateId)).catch(() => false);
    if (await isReserved) delete certificate.owner;
  }
  return certificate;
}
