import type { Network } from '@zerlin/deployment';
import type { CertificateSummary } from '@zerlin/zerlinjs';
import * as v from 'valibot';
import { addressPattern } from '../../../core/helpers/checksum-address';
import { parseReply } from '../../../core/platform/requests';
import { KnownNetwork } from '../indexing/indexing-records';

/** A certificate that its brand has not transferred yet, as the brand's server describes it. */
export interface PendingCertificate extends CertificateSummary {
  certificateId: number;
  network: Network;
  /** Whether the brand has queued the transfer. Undefined if it does not say. */
  isQueued?: boolean;
  /** The brand has made the transfer, so the chain has the real certificate. */
  isTransferred: boolean;
}

const optional = <Schema extends v.GenericSchema>(schema: Schema) => v.fallback(v.optional(schema), undefined);

const Id = v.pipe(
  v.union([v.number(), v.pipe(v.string(), v.digits(), v.transform(Number))]),
  v.safeInteger(),
  v.minValue(1),
);

const Description = v.object({
  certificateId: Id,
  network: optional(KnownNetwork),
  content: optional(v.object({ data: v.looseObject({}) })),
  issuer: optional(
    v.object({
      identity: v.object({ address: v.pipe(v.string(), v.regex(addressPattern)), data: optional(v.looseObject({})) }),
    }),
  ),
  inQueueForTransfer: optional(v.boolean()),
  isRequestable: optional(v.boolean()),
});

const nobody = { address: '', publicKey: '', isOwner: false } as const;

/**
 * Anybody can run such a server, and name any brand and any certificate. So all of the result is unchecked, and the
 * wallet never counts as its owner. Throws without a usable id. `network` holds for a description that names none.
 */
export function parsePendingCertificate(description: unknown, network: Network): PendingCertificate {
  const reply = parseReply(Description, description);
  const { inQueueForTransfer: isQueued, isRequestable = true } = reply;
  const { identity } = reply.issuer ?? {};
  return {
    certificateId: reply.certificateId,
    network: reply.network ?? network,
    content: reply.content && { ...reply.content, isAuthentic: false, isRawAuthentic: false, isUnchecked: true },
    issuer: identity && {
      identity: { ...identity, isAuthentic: false, isUnchecked: true, isApproved: false, isApprovalUnchecked: true },
      isIdentityAuthentic: false,
      isIdentityVerified: false,
    },
    owner: nobody,
    isRequestable: isRequestable && !isQueued,
    isQueued,
    isTransferred: isRequestable && !!isQueued,
  };
}
