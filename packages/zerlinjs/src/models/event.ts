import type { ChainEvent } from './chain-events.ts';
import type { ContentDocument } from './documents.ts';
import type { IdentitySummary, IssuerSummary } from './identity.ts';
import type { SendResult } from './send-result.ts';
import type { ZerlinTokenId } from './token-id.ts';

/** A certificate changed hands. */
export interface TransferEventSummary extends ChainEvent {
  /** Who received it. */
  identity: IdentitySummary;
}

/** The content of a protocol event or a message, with its check against the chain. */
export interface ProtocolContentSummary {
  data?: ContentDocument;
  imprint?: string;
  isAuthentic: boolean;
  /** The content could not be read now: `isAuthentic` is false, and no verdict. */
  isUnchecked?: boolean;
  /** The document before a language was chosen. */
  raw?: ContentDocument;
}

/** An event that an issuer recorded for a certificate, such as a repair. */
export interface ProtocolEventSummary {
  certificateId: ZerlinTokenId;
  /** Seconds. */
  timestamp: number;
  issuer: IssuerSummary;
  zerlinEventId: ZerlinTokenId;
  content: ProtocolContentSummary;
  /** Not yet accepted or refused by the owner. */
  pending: boolean;
}

export interface EventCreationData {
  /** Defaults to a random free id. */
  zerlinEventId?: ZerlinTokenId;
  certificateId: ZerlinTokenId;
  content?: ContentDocument;
  /** For callers that computed the imprint themselves. */
  contentImprint?: string;
  uri?: string;
}

export interface EventCreationResult extends SendResult {
  /** Stores the event's content with the issuer's gateway. */
  store: (
    certificateId: ZerlinTokenId,
    eventId: ZerlinTokenId,
    content: ContentDocument,
    url?: string,
  ) => Promise<unknown>;
  contentImprint: string;
  zerlinEventId: ZerlinTokenId;
}
