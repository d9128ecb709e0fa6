import type { ContentDocument } from './documents.ts';
import type { ProtocolContentSummary } from './event.ts';
import type { IssuerSummary } from './identity.ts';
import type { ConsolidatedCertificateRequest } from './query.ts';
import type { SendResult } from './send-result.ts';
import type { ZerlinTokenId } from './token-id.ts';

/** What an issuer wrote to the owner of a certificate. */
export interface Message {
  certificateId: ZerlinTokenId;
  to: string;
  from: string;
  messageId: ZerlinTokenId;
  /** The sender. */
  issuer: IssuerSummary;
  content?: Omit<ProtocolContentSummary, 'raw'>;
  /** Milliseconds. */
  timestamp: number;
  isRead: boolean;
}

export interface MessageParameters {
  /** Only `advanced.languages` is used. */
  query?: ConsolidatedCertificateRequest;
  forceRefresh?: boolean;
  /** Fallback RPC server, used when the issuer's identity names none. */
  url?: string;
}

export interface MessageCreationData {
  /** Defaults to a random free id. */
  messageId?: ZerlinTokenId;
  certificateId: ZerlinTokenId;
  content?: ContentDocument;
  /** For callers that computed the imprint themselves. */
  contentImprint?: string;
}

export interface MessageCreationResult extends SendResult {
  /** Stores the message's content with the issuer's gateway. */
  store: (messageId: ZerlinTokenId, content: ContentDocument, url?: string) => Promise<unknown>;
  contentImprint: string;
  messageId: ZerlinTokenId;
}
