import { inject } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import type { CertificateSummary, Message, ZerlinTokenId, ZerlinWallet } from '@zerlin/zerlinjs';
import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import { isRefusedRead } from '@zerlin/zerlinjs/kit';
import { memoizeFetch, withTimeout } from '@zerlin/zerlinjs/promise';
import {
  authenticityOf,
  doubtfulProseOf,
  lineOf,
  linksOf,
  mapEnrichedNotification,
  mediasOf,
  productNameOf,
  proseOf,
  type NotificationEnrichment,
} from '@zerlinprivate/wallet-shared-components/display';
import { ZerlinService } from '../../core/account/zerlin.service';
import { UnreachableError } from '../../core/platform/failures';
import { readTimeout } from '../certificates/reading/read-timeout';
import { keyOf, type EnrichedNotification } from './enriched-notification';
import type { Received } from './received-messages';

/** All servers have answered, but there is nothing that can be shown. Any other failure is an outage. */
export class NothingToShowError extends Error {}

/** The error of a read that has timed out. A request that fails at once has another one. */
const silence = new UnreachableError('The brand’s server is silent');

/** Reads one wallet's messages. A certificate is read once for all the messages about it. */
export class MessageReader {
  private readonly zerlin = inject(ZerlinService);
  /** Why the messages of a certificate or of a silent issuer can't be read, by the key of either. */
  private readonly unreadable = new Map<string, unknown>();

  /** Tries again what could not be read. */
  startLoad(): void {
    this.unreadable.clear();
  }

  /**
   * Fails unless the brand's server gives both the message's content and the product's: with a `NothingToShowError` if
   * asking again is of little use.
   */
  async getMessage({ network, messageId, tokenId, issuer }: Received): Promise<EnrichedNotification> {
    const { methods, certificateOf } = await this.on(network);
    const query = { advanced: { languages: [...navigator.languages] } };
    const [certificateKey, issuerKey] = [keyOf(network, tokenId), keyOf(network, issuer)];
    const unreadable = [certificateKey, issuerKey].find((key) => this.unreadable.has(key));
    if (unreadable) throw this.unreadable.get(unreadable);
    // The certificate comes first: a brand that is out of reach must not keep us waiting for each of its messages.
    const certificate = await certificateOf(String(tokenId)).catch((error: unknown) => {
      this.unreadable.set(error === silence ? issuerKey : certificateKey, error);
      throw error;
    });
    const reading = withTimeout(readTimeout, methods.getMessage({ messageId, query }), silence);
    const message = await reading.catch((error: unknown) => {
      // A server that never answers would hold up the other brands' messages once for each of its own.
      if (error === silence) this.unreadable.set(issuerKey, error);
      throw isRefusedRead(error) ? new NothingToShowError('The message was refused', { cause: error }) : error;
    });
    // The indexing API named the certificate for this message. The chain has the last word.
    if (!message.content || String(message.certificateId) !== String(tokenId)) {
      throw new NothingToShowError('The message has no content');
    }
    const notification = mapEnrichedNotification(mapDecentralizedMessage(message, network, certificate), certificate);
    if (!notification) throw new NothingToShowError(`Certificate ${tokenId} can’t be shown`);
    // Anybody can send a certificate with pictures of any size, and a message about it.
    const image = certificate.issuer?.identity.isApproved ? notification.image : '';
    return { ...notification, image, productName: productNameOf(notification.productName, tokenId) };
  }

  private readonly on = memoizeFetch(async (network: Network) => {
    const { methods } = await this.zerlin.waitForWallet(network);
    return { methods, certificateOf: memoizeFetch((id: string) => readCertificate(methods, id)) };
  });
}

async function readCertificate(
  { getCertificate }: ZerlinWallet['methods'],
  certificateId: ZerlinTokenId,
): Promise<CertificateSummary> {
  const reading = getCertificate(certificateId, undefined, { content: true, issuer: true });
  const certificate = await withTimeout(readTimeout, reading, silence);
  // The SDK leaves out the parts that it could not read. The messages would lack the brand's name for the whole run.
  const { content, issuer } = certificate;
  if (content?.data && issuer && !issuer.identity.isUnchecked) return certificate;
  const NotRead = content && !content.data && (content.isRefused || !content.isUnchecked) ? NothingToShowError : Error;
  throw new NotRead(`Certificate ${certificateId} was not read`);
}

function mapDecentralizedMessage(
  { certificateId, content, from, isRead, issuer, messageId, timestamp }: Message,
  network: Network,
  certificate: CertificateSummary,
): Omit<EnrichedNotification, keyof NotificationEnrichment> {
  const isFromIssuer = isSameAddress(from, certificate.issuer?.identity.address);
  const verdict = isFromIssuer ? authenticityOf({ content, issuer }) : 'notGenuine';
  // Shown now, it would pass for a forgery.
  if (verdict === 'unknown') throw new Error('Message could not be checked');
  const isAuthentic = verdict === 'genuine';
  const { title, content: text, externalContents, pictures } = content?.data ?? {};
  return {
    tokenId: String(certificateId),
    network,
    id: messageId,
    time: new Date(timestamp).toISOString(),
    isRead,
    isAuthentic,
    issuer,
    title: lineOf(title),
    message: (isAuthentic ? proseOf : doubtfulProseOf)(text),
    externalContents: isAuthentic ? linksOf(externalContents) : [],
    medias: mediasOf(pictures),
  };
}
