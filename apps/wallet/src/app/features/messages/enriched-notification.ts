import type { Network } from '@zerlin/deployment';
import type { IssuerSummary, ZerlinTokenId } from '@zerlin/zerlinjs';
import type { ExternalContent, Media, NotificationEnrichment } from '@zerlinprivate/wallet-shared-components/display';

/** A brand's message, with what the screens show of its certificate. */
export interface EnrichedNotification extends NotificationEnrichment {
  /** The certificate that the message is about. Unique on its own network only. */
  tokenId: string;
  network: Network;
  /** The message's id. Unique on its own network only. */
  id: ZerlinTokenId;
  /** An ISO time in UTC. */
  time: string;
  isRead: boolean;
  /**
   * The certificate's issuer is approved and has recorded this very message on the chain. If false, anybody may have
   * written it: warn the reader, show no markup of it, and don't let it pass for the brand's word. It has no links then.
   */
  isAuthentic: boolean;
  /** The sender. */
  issuer: IssuerSummary;
  title?: string;
  /** May hold markup. */
  message?: string;
  externalContents?: ExternalContent[];
  medias?: Media[];
}

/** The id of a message or a certificate is unique on its own network only. */
export const keyOf = (network: Network, id: ZerlinTokenId): string => `${network}/${id}`;

export const isAbout =
  (certificateId: string, network?: Network) =>
  (message: Pick<EnrichedNotification, 'network' | 'tokenId'>): boolean =>
    message.tokenId === String(certificateId) && (!network || message.network === network);
