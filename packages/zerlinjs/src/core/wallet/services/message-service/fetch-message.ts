import { blockchainEventsName } from '../../../../models/chain-events.ts';
import { ContractName } from '../../../../models/contracts.ts';
import type { ContentDocument } from '../../../../models/documents.ts';
import type { Message } from '../../../../models/message.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { serverClock } from '../../../libs/server-clock.ts';
import type { Services } from '../../service.ts';
import type { ReadSubject } from '../zerlin-authentification-service/replay-guard.ts';

type Needed =
  | 'authentification'
  | 'authenticity'
  | 'cache'
  | 'contracts'
  | 'details'
  | 'http'
  | 'identities'
  | 'messages'
  | 'pastEvents'
  | 'utils'
  | 'wallet';

/** A message as it is cached. Its sender's identity has its own cache, and is larger than the message. */
export type CachedMessage = Omit<Message, 'issuer'>;

/** Reads a message from the chain, and its content from the server of the certificate's issuer. */
export async function fetchMessage(
  services: Services<Needed>,
  messageId: ZerlinTokenId,
  url?: string,
): Promise<CachedMessage> {
  const { authenticity, contracts, details, identities, messages } = services;
  const { methods } = contracts.existing('messageContract');
  const { imprint, sender, to, tokenId } = await methods.messages(messageId).call();

  const [content, timestamp, isRead] = await Promise.all([
    readContent(),
    readTime(services, messageId, tokenId),
    messages.isMessageRead(messageId),
  ]);
  return { certificateId: tokenId, to, from: sender, messageId, content, timestamp, isRead };

  async function readContent(): Promise<Message['content']> {
    const issuer = await details.getIssuerAddress(tokenId);
    // An issuer whose identity can't be read counts as one without a server.
    const server = (await identities.getServer({ address: issuer }).catch(() => undefined)) || url;
    const document = server && (await readDocument(services, { certificateId: tokenId, messageId }, server));
    // A document that can't be checked, such as one without a schema, is no content.
    const checked = document && (await authenticity.verify(document, imprint).catch(() => undefined));
    return checked ? { ...checked, imprint } : undefined;
  }
}

export async function withSender({ identities }: Services<'identities'>, message: CachedMessage): Promise<Message> {
  const identity = await identities.getIdentity({ address: message.from });
  const { imprint, isApproved: isIdentityVerified, isAuthentic: isIdentityAuthentic } = identity;
  return { ...message, issuer: { isIdentityVerified, isIdentityAuthentic, imprint, identity } };
}

async function readDocument(
  {
    authentification: { assertNoReplay },
    cache,
    http,
    wallet,
  }: Services<'authentification' | 'cache' | 'http' | 'wallet'>,
  subject: Required<ReadSubject>,
  server: string,
): Promise<ContentDocument | undefined> {
  await assertNoReplay(subject);
  const { messageId } = subject;
  const proof = await wallet.signProof(
    JSON.stringify({ messageId, timestamp: new Date(serverClock.now()).toISOString() }),
  );
  // The JSON-RPC id is a hash of the parameters: keep these names and their order, which differ from other reads.
  const authentification = { hash: proof.messageHash, signature: proof.signature, message: proof.message };
  const read = () => http.RPCCall(server, 'message.read', { messageId, authentification });
  const { result } = await cache.unlessTooLarge(`message/${messageId}`, read);
  return (result || undefined) as ContentDocument | undefined;
}

/** Milliseconds. */
async function readTime(
  { pastEvents, utils }: Services<'pastEvents' | 'utils'>,
  messageId: ZerlinTokenId,
  certificateId: ZerlinTokenId,
): Promise<number> {
  const sent = await pastEvents.getPastEvents(ContractName.messageContract, blockchainEventsName.message.MessageSent, {
    filter: { _tokenId: String(certificateId) },
    fromBlock: 0,
    toBlock: 'latest',
  });
  const event = sent.find(({ returnValues }) => String(returnValues['_messageId']) === String(messageId));
  if (!event) throw new Error(`The chain does not know when message ${messageId} was sent`);
  return (event.timestamp ?? (await utils.getTimestampFromBlock(event.blockNumber))) * 1000;
}
