import { ContractName } from '../../../../models/contracts.ts';
import type { DiagnosisRecord } from '../../../../models/diagnosis.ts';
import type { ContentDocument } from '../../../../models/documents.ts';
import type {
  Message,
  MessageCreationData,
  MessageCreationResult,
  MessageParameters,
} from '../../../../models/message.ts';
import { StoreNamespace } from '../../../../models/store.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { isAuthentic, isRecord } from '../../../libs/helpers.ts';
import { isSchemai18n, replaceLanguage } from '../../../libs/i18n-schema-language-manager.ts';
import { mapWithLimit } from '../../../libs/promise/map-with-limit.ts';
import { storeAfterTransaction } from '../../../libs/store-after-transaction.ts';
import { Service } from '../../service.ts';
import { createMessage, generateAvailableMessageId, isMessageIdFree } from './create-message.ts';
import { fetchMessage, withSender } from './fetch-message.ts';

/** Concurrency limit: each message takes about ten requests, to the node and to its issuer. */
const messagesAtOnce = 10;

/** Messages from issuers to the owners of their certificates. */
export class MessageService extends Service<
  | 'authentification'
  | 'authenticity'
  | 'configuration'
  | 'contracts'
  | 'details'
  | 'diagnosis'
  | 'http'
  | 'identities'
  | 'messages'
  | 'pastEvents'
  | 'privacyGateway'
  | 'proxy'
  | 'cache'
  | 'utils'
  | 'wallet'
> {
  /** From the cache when it is there, in the languages that the query names. */
  readonly getMessage = async (parameters: MessageParameters & { messageId: ZerlinTokenId }): Promise<Message> => {
    const { messageId, query, url, forceRefresh } = parameters;
    // The cache holds the untranslated message, so that any language can be chosen later.
    const read = () => fetchMessage(this.services, messageId, url);
    const message = await this.services.cache.get(StoreNamespace.messages, messageId, read, forceRefresh, { isKept });
    return inLanguages(await withSender(this.services, message), query?.advanced?.languages);
  };

  /** Bypasses the cache. */
  readonly fetchRawMessage = async ({
    messageId,
    query,
    url,
  }: MessageParameters & { messageId: ZerlinTokenId }): Promise<Message> =>
    inLanguages(
      await withSender(this.services, await fetchMessage(this.services, messageId, url)),
      query?.advanced?.languages,
    );

  readonly fetchMessage = this.fetchRawMessage;

  readonly getAllMyMessageIds = (): Promise<ZerlinTokenId[]> => this.services.proxy.getAllMyMessageIds();

  /** A message that can't be read is `undefined` in the list. */
  readonly getMyMessages = async (parameters?: MessageParameters): Promise<(Message | undefined)[]> =>
    mapWithLimit(await this.getAllMyMessageIds(), messagesAtOnce, (messageId) =>
      this.getMessage({ ...parameters, messageId }).catch(() => undefined),
    );

  readonly isMessageRead = async (messageId: ZerlinTokenId): Promise<boolean> => {
    const read = await this.services.pastEvents.getPastEvents(ContractName.messageContract, 'MessageRead', {
      filter: { _messageId: messageId },
      fromBlock: 0,
      toBlock: 'latest',
    });
    return read.length > 0;
  };

  /** Readers of the cache see the message as read before its transaction is mined. */
  readonly markAsRead = async (messageId: ZerlinTokenId): Promise<DiagnosisRecord> => {
    const code = 'message.markasread';
    const wasRead = await this.isMessageRead(messageId);
    // The receipt needs no content, so it doesn't fail with the issuer's server or with the cache.
    await this.markCachedAsRead(messageId).catch(() => undefined);
    if (wasRead) {
      return { isTrue: false, code, message: 'message was already mark as read or cant be mark as read' };
    }
    const { configuration, contracts } = this.services;
    const { address } = configuration.zerlinConfiguration.walletReward;
    await contracts.storeContract.methods.readMessage(messageId, address).send();
    return { isTrue: true, code, message: 'message was mark as read' };
  };

  readonly markAsReadInStore = async (message: Message): Promise<void> => {
    message.isRead = true;
    const { issuer: _, ...cached } = message;
    if (isKept(message)) await this.services.cache.set(StoreNamespace.messages, message.messageId, cached);
  };

  private async markCachedAsRead(messageId: ZerlinTokenId): Promise<void> {
    const message = await this.getMessage({ messageId });
    if (!message.isRead) await this.markAsReadInStore(message);
  }

  readonly isMessageIdFree = (messageId: ZerlinTokenId): Promise<boolean> => isMessageIdFree(this.services, messageId);

  readonly generateAvailableMessageId = (): Promise<number> => generateAvailableMessageId(this.services);

  readonly createMessage = async (message: MessageCreationData): Promise<MessageCreationResult> => ({
    store: this.storeMessageContentInRPCServer,
    ...(await createMessage(this.services, message)),
  });

  readonly storeMessageContentInRPCServer = async (
    messageId: ZerlinTokenId,
    content?: ContentDocument,
    url?: string,
  ) => {
    const gateway = await this.services.privacyGateway.getZerlinPrivacyURLORFallback(url);
    return this.services.http.RPCCall(gateway, 'message.create', { messageId, json: content });
  };

  readonly createAndStoreMessage = (message: MessageCreationData, url?: string): Promise<MessageCreationResult> =>
    storeAfterTransaction(
      this.services.privacyGateway.getZerlinPrivacyURLORFallback(url),
      () => this.createMessage(message),
      ({ messageId }, server) => this.storeMessageContentInRPCServer(messageId, message.content, server),
    );
}

/** Any other message is read again: after a brief outage of the issuer it would stay empty, or doubtful, for good. */
const isKept = (message: unknown): boolean => isRecord(message) && isAuthentic(message['content']);

const inLanguages = (message: Message, languages?: readonly string[]): Message =>
  languages && isSchemai18n(message.content?.data) ? replaceLanguage(message, languages) : message;
