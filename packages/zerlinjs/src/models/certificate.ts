import type { ContentDocument } from './documents.ts';
import type { ProtocolEventSummary, TransferEventSummary } from './event.ts';
import type { IssuerSummary } from './identity.ts';
import type { CertificateLink } from './link.ts';
import type { SendResult } from './send-result.ts';
import type { ZerlinTokenId } from './token-id.ts';

/** One certificate. A part that was not asked for, or could not be read, is absent: that is no "no". */
export interface CertificateSummary {
  certificateId: ZerlinTokenId;
  content?: CertificateContentSummary;
  issuer?: IssuerSummary;
  /** The passphrase it was read with can claim it. */
  isRequestable?: boolean;
  owner?: CertificateOwner;
  events?: CertificateEventsSummary;
  advanced?: unknown;
  messageSenders?: MessageSenders;
  recover?: CertificateRecovery;
}

export interface CertificateContentSummary {
  /** The imprint on the chain. */
  imprint?: string;
  /** For display: in the reader's language, media in order, merged with the parents' contents. */
  data?: ContentDocument;
  /** The fetched content matches the imprint on the chain, under a trusted schema. */
  isRawAuthentic: boolean;
  /** `isRawAuthentic` holds for this certificate and all its parents. */
  isAuthentic: boolean;
  /** The content or that of a parent could not be read now: `isAuthentic` is false, and no verdict. */
  isUnchecked?: boolean;
  /** The issuer's server has answered that it gives no such content, which may change. */
  isRefused?: boolean;
  /** As fetched, with any members that the imprint does not cover; read-only. */
  raw?: ContentDocument;
  parents?: CertificateContentSummary[];
}

export interface CertificateOwner {
  /** @deprecated Use `address`. */
  readonly publicKey: string;
  address: string;
  isOwner: boolean;
}

export interface CertificateEventsSummary {
  transfer: TransferEventSummary[];
  zerlinEvents: ProtocolEventSummary[];
  readonly all: (TransferEventSummary | ProtocolEventSummary)[];
}

/** Whether an address may send messages to the certificate's owner. */
export type MessageSenders = Record<string, boolean>;

/** Until when the issuer can take the certificate back. */
export interface CertificateRecovery {
  isRecoverable: boolean;
  /** Milliseconds. */
  timestamp: number;
}

export interface IOwnerOf {
  /** Absent when the certificate has no owner, and when that could not be read. */
  address?: string;
  hasOwner: boolean;
  isOwner: boolean;
}

export interface CertificateCreationData {
  /** Defaults to a random free id. */
  certificateId?: ZerlinTokenId;
  content?: ContentDocument;
  /** The content's imprint, for callers that computed it themselves. */
  hash?: string;
  /** Where the content can also be fetched. */
  uri?: string;
  passphrase?: string;
  /** Unix time in seconds until which the issuer can take it back. Defaults to five years from now. */
  tokenRecoveryTimestamp?: number;
  /** The passphrase also claims the certificate: true unless set to false. */
  sameRequestOwnershipPassphrase?: boolean;
}

export interface CertificateCreationResult extends SendResult {
  certificateId: ZerlinTokenId;
  passphrase: string;
  deepLink: CertificateLink;
}

export interface CertificateUpdateData {
  certificateId: ZerlinTokenId;
  content?: ContentDocument;
  imprint?: string;
}
