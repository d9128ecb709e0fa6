/*
 * Reads a certificate's history and lets issuers add events to it, which the owner then accepts or
 * refuses. Reading first lists event ids from the chain and then fetches each content from the
 * issuer's server. Writing also has two halves: a transaction that records the event's imprint,
 * and a call that stores the content on the server under the event's id. The work is mostly done
 * by functions that receive `this.services`, so the class itself keeps no state of its own.
 */
import type { ContentDocument } from '../../../../models/documents.ts';
import type {
  EventCreationData,
  EventCreationResult,
  ProtocolEventSummary,
  TransferEventSummary,
} from '../../../../models/event.ts';
import type { SendResult } from '../../../../models/send-result.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { storeAfterTransaction } from '../../../libs/store-after-transaction.ts';
import { Service } from '../../service.ts';
import { createZerlinEvent, generateAvailableZerlinEventId, isZerlinEventIdFree } from './create-event.ts';
import { listEvents, orderZerlinEvents, readTransfers, readZerlinEvents, type EventParameters } from './read-events.ts';
import { readRecordedEvents, type EventSource } from './read-recorded-events.ts';

/** A certificate's history: its transfers and the events that issuers recorded. */
export class EventService extends Service<
  | 'identities'
  | 'contracts'
  | 'wallet'
  | 'authentification'
  | 'configuration'
  | 'http'
  | 'utils'
  | 'authenticity'
  | 'diagnosis'
  | 'privacyGateway'
  | 'pastEvents'
  | 'details'
  | 'cache'
> {
  static readonly orderZerlinEvents = orderZerlinEvents;

  readonly getCertificateTransferEvents = (
    parameters: Omit<EventParameters, 'passphrase'>,
  ): Promise<TransferEventSummary[]> => readTransfers(this.services, parameters);

  readonly getCertificateZerlinEvents = (parameters: EventParameters): Promise<ProtocolEventSummary[]> =>
    readZerlinEvents(this.services, parameters);

  /** The events that the owner has accepted. */
  readonly getValidateEvents = (
    certificateId: ZerlinTokenId,
    endpoint: EventSource['endpoint'],
    passphrase?: string,
  ): Promise<ProtocolEventSummary[]> => this.readList(false, { certificateId, endpoint, passphrase });

  /** The events that the owner has not yet accepted or refused. */
  readonly getPendingEvents = (
    certificateId: ZerlinTokenId,
    endpoint: EventSource['endpoint'],
    passphrase?: string,
  ): Promise<ProtocolEventSummary[]> => this.readList(true, { certificateId, endpoint, passphrase });

  /**
   * The result keeps the order of `listEvents`; it is not sorted by time as in
   * `getCertificateZerlinEvents`. On a network without the event contract it is empty.
   */
  private async readList(pending: boolean, source: EventSource): Promise<ProtocolEventSummary[]> {
    return readRecordedEvents(this.services, source, await listEvents(this.services, source.certificateId, pending));
  }

  /**
   * `pending` is not looked up on the chain: the summary repeats what the caller passes.
   */
  readonly getZerlinEvent = async (
    zerlinEventId: ZerlinTokenId,
    certificateId: ZerlinTokenId,
    endpoint: EventSource['endpoint'],
    pending: boolean,
    passphrase?: string,
  ): Promise<ProtocolEventSummary> => {
    const source = { certificateId, endpoint, passphrase };
    const [event] = await readRecordedEvents(this.services, source, [{ zerlinEventId, pending }]);
    // One summary comes back for each listed event, so a list of one has its first entry.
    return event!;
  };

  readonly isZerlinEventIdFree = (zerlinEventId: ZerlinTokenId): Promise<boolean> =>
    isZerlinEventIdFree(this.services, zerlinEventId);

  readonly generateAvailableZerlinEventId = (): Promise<number> => generateAvailableZerlinEventId(this.services);

  /**
   * Sends the transaction only. The content reaches the server when the caller uses the returned
   * `store`, or from the start through `createAndStoreZerlinEvent`.
   */
  readonly createZerlinEvent = async (event: EventCreationData): Promise<EventCreationResult> => ({
    store: this.storeZerlinEventContentInRPCServer,
    ...(await createZerlinEvent(this.services, event)),
  });

  readonly storeZerlinEventContentInRPCServer = async (
    certificateId: ZerlinTokenId,
    eventId: ZerlinTokenId,
    content?: ContentDocument,
    url?: string,
  ) => {
    // When `createAndStoreZerlinEvent` calls this, `url` is the server that it has already looked
    // up.
    const gateway = await this.services.privacyGateway.getZerlinPrivacyURLORFallback(url, certificateId);
    return this.services.http.RPCCall(gateway, 'event.create', { certificateId, eventId, json: content });
  };

  readonly createAndStoreZerlinEvent = (event: EventCreationData, url?: string): Promise<EventCreationResult> => {
    const { certificateId, content } = event;
    // The server lookup starts at once, as an argument, while the transaction is wrapped in a
    // function for the helper to start. Storing has to come last, because the event id may be
    // drawn during creation and is known only from its result.
    return storeAfterTransaction(
      this.services.privacyGateway.getZerlinPrivacyURLORFallback(url, certificateId),
      () => this.createZerlinEvent(event),
      ({ zerlinEventId }, server) =>
        this.storeZerlinEventContentInRPCServer(certificateId, zerlinEventId, content, server),
    );
  };

  /**
   * Only the certificate's owner can do this: from another wallet the transaction fails and the
   * promise rejects with an error that carries the receipt. No diagnosis is added, unlike in
   * `createZerlinEvent`, so the rejection is not a list of records.
   */
  readonly acceptZerlinEvent = async (zerlinEventId: ZerlinTokenId): Promise<SendResult> => {
    const { configuration, contracts } = this.services;
    const { address } = configuration.zerlinConfiguration.walletReward;
    return contracts.storeContract.methods.acceptEvent(zerlinEventId, address).send();
  };

  /**
   * The owner's refusal takes the event off the pending list, so later reads of the history no
   * longer show it. Failures reject as in `acceptZerlinEvent`.
   */
  readonly refuseZerlinEvent = async (zerlinEventId: ZerlinTokenId): Promise<SendResult> => {
    const { configuration, contracts } = this.services;
    const { address } = configuration.zerlinConfiguration.walletReward;
    return contracts.storeContract.methods.refuseEvent(zerlinEventId, address).send();
  };
}
