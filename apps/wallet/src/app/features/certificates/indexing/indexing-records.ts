import type { Network } from '@zerlin/deployment';
import type { IdentityDocument, IssuerSummary, ZerlinTokenId } from '@zerlin/zerlinjs';
import * as v from 'valibot';
import { chains } from '../../../../config/chain-types';
import { addressPattern } from '../../../core/helpers/checksum-address';
import { keyOf } from '../reading/held-certificate';

const Id = v.union([v.pipe(v.number(), v.safeInteger()), v.pipe(v.string(), v.digits())]);

export const KnownNetwork = v.picklist(Object.keys(chains) as Network[]);

const Address = v.pipe(v.string(), v.regex(addressPattern));

export const TokenSummary = v.looseObject({
  tokenId: Id,
  issuer: Address,
  imprint: v.fallback(v.optional(v.string()), undefined),
  network: KnownNetwork,
});
export type TokenSummary = v.InferOutput<typeof TokenSummary>;

export const ProxyMessageRef = v.looseObject({ messageId: Id, tokenId: Id, network: KnownNetwork });
export type ProxyMessageRef = v.InferOutput<typeof ProxyMessageRef>;

const Seconds = v.union([v.number(), v.pipe(v.string(), v.digits(), v.transform(Number))]);

export const ContractEventLog = v.looseObject({
  /** The event's arguments by name. A transfer has `_from`, `_to` and `_tokenId`, and only a message names its issuer. */
  returnValues: v.looseObject({ _tokenId: v.optional(Id), _sender: v.fallback(v.optional(Address), undefined) }),
  network: KnownNetwork,
  /** The time of the event's block, in seconds. */
  timestamp: v.fallback(v.optional(Seconds), undefined),
});
export type ContractEventLog = v.InferOutput<typeof ContractEventLog>;

/** An id may be a number in one place and a text in the other. */
export const isAboutCertificate = (
  { network, returnValues }: ContractEventLog,
  certificate?: { network: Network; certificateId: ZerlinTokenId },
): boolean => network === certificate?.network && String(returnValues._tokenId) === String(certificate.certificateId);

/** The key of the certificate that the event is about, as `keyOf` gives it. */
export const certificateKeyOf = ({ network, returnValues }: ContractEventLog): string =>
  keyOf({ network, certificateId: returnValues._tokenId! });

/** Not checked against the chain, so its members can be of any type. */
export const IndexedIdentity = v.custom<IdentityDocument>(
  (reply) => typeof reply === 'object' && reply !== null && ('name' in reply || '$schema' in reply),
);

/**
 * An owned certificate as the indexing API lists it, shaped like the SDK's `CertificateSummary` for the mappers.
 * Nothing of it has been checked, as its flags say. `IssuerApprovals` tells which issuers are approved.
 */
export interface MultichainCertificateSummary {
  certificateId: ZerlinTokenId;
  issuer: IssuerSummary;
  network: Network;
}

/** Without `data` the issuer's identity could not be read. */
export function certificateSummaryFromTokenSummary(
  { tokenId, issuer: address, imprint, network }: TokenSummary,
  data: IdentityDocument | undefined,
): MultichainCertificateSummary {
  const unchecked = { isAuthentic: false, isUnchecked: true, isApproved: false, isApprovalUnchecked: true };
  const identity = { address, data, imprint, ...unchecked };
  const issuer = { identity, imprint, isIdentityAuthentic: false, isIdentityVerified: false };
  return { certificateId: tokenId, issuer, network };
}
