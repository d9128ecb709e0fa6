import type { ContentDocument } from '../../../../models/documents.ts';
import type {
  EventCreationData,
  EventCreationResult,
  ProtocolEventSummary,
  TransferEventSummary,
} from '../../../../models/event.ts';
import type { SendResult } from '../../../../models/send-result.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { readContractList } from '../../../libs/read-contract-list.ts';
import { storeAfterTransaction } from '../../../libs/store-after-transaction.ts';
import { Service } from '../../service.ts';
import { createZerlinEvent, generateAvailableZerlinEventId, isZerlinEventIdFree } from './create-event.ts';
import {
  orderZerlinEvents,
  readTransfers,
  readZerlinEvent,
  readZerlinEvents,
  type Endpoint,
  type EventParameters,
} from './read-events.ts';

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
  | 'events'
  | 'cache'
> {
  static readonly orderZerlinEvents = orderZerlinEvents;

  readonly getCertificateTransferEvents = (
    parameters: Omit<EventParameters, 'passphrase'>,
  ): Promise<TransferEventSummary[]> => readTransfers(this.services, parameters);

  readonly getCertificateZerlinEvents = (parameters: EventParameters): Promise<ProtocolEventSummary[]> =>
    readZerlinEvents(this.services, parameters);

  /** The events that the owner has accepted. */
  readonly getValidateEvents = async (
    certificateId: ZerlinTokenId,
    endpoint: Endpoint,
    passphrase?: string,
  ): Promise<ProtocolEventSummary[]> => {
    const { eventsLength, tokenEventsList } = this.services.contracts.existing('eventContract').methods;
    return readContractList(await eventsLength(certificateId).call(), async (index) => {
      const id = await tokenEventsList(certificateId, index).call();
      return this.getZerlinEvent(id, certificateId, endpoint, false, passphrase);
    });
  };

  /** The events that the owner has not yet accepted or refused. */
  readonly getPendingEvents = async (
    certificateId: ZerlinTokenId,
    endpoint: Endpoint,
    passphrase?: string,
  ): Promise<ProtocolEventSummary[]> => {
    const { pendingEventsLength, pendingEvents } = this.services.contracts.existing('eventContract').methods;
    return readContractList(await pendingEventsLength(certificateId).call(), async (index) => {
      const id = await pendingEvents(certificateId, index).call();
      return this.getZerlinEvent(id, certificateId, endpoint, true, passphrase);
    });
  };

  readonly getZerlinEvent = (
    zerlinEventId: ZerlinTokenId,
    certificateId: ZerlinTokenId,
    endpoint: Endpoint,
    pending: boolean,
    passphrase?: string,
  ): Promise<ProtocolEventSummary> =>
    readZerlinEvent(this.services, zerlinEventId, certificateId, endpoint, pending, passphrase);

  readonly isZerlinEventIdFree = (zerlinEventId: ZerlinTokenId): Promise<boolean> =>
    isZerlinEventIdFree(this.services, zerlinEventId);

  readonly generateAvailableZerlinEventId = (): Promise<number> => generateAvailableZerlinEventId(this.services);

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
    const gateway = await this.services.privacyGateway.getZerlinPrivacyURLORFallback(url, certificateId);
    return this.services.http.RPCCall(gateway, 'event.create', { certificateId, eventId, json: content });
  };

  readonly createAndStoreZerlinEvent = async (event: EventCreationData, url?: string): Promise<EventCreationResult> => {
    const created = await this.createZerlinEvent(event);
    const { certificateId, content } = event;
    return storeAfterTransaction(created, () =>
      this.storeZerlinEventContentInRPCServer(certificateId, created.zerlinEventId, content, url),
    );
  };

  readonly acceptZerlinEvent = async (zerlinEventId: ZerlinTokenId): Promise<SendResult> => {
    const { configuration, contracts } = this.services;
    const { address } = configuration.zerlinConfiguration.walletReward;
    return contracts.storeContract.methods.acceptEvent(zerlinEventId, address).send();
  };

  readonly refuseZerlinEvent = async (zerlinEventId: ZerlinTokenId): Promise<SendResult> => {
    const { configuration, contracts } = this.services;
    const { address } = configuration.zerlinConfiguration.walletReward;
    return contracts.storeContract.methods.refuseEvent(zerlinEventId, address).send();
  };
}
