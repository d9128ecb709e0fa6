import { blockchainEventsName } from '../../../../models/chain-events.ts';
import { ContractName } from '../../../../models/contracts.ts';
import type { ContentDocument } from '../../../../models/documents.ts';
import type { ProtocolContentSummary, ProtocolEventSummary, TransferEventSummary } from '../../../../models/event.ts';
import type { ConsolidatedCertificateRequest } from '../../../../models/query.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { sortEvents } from '../../../libs/helpers.ts';
import { isSchemai18n, replaceLanguage } from '../../../libs/i18n-schema-language-manager.ts';
import { deferRejection } from '../../../libs/promise/defer-rejection.ts';
import type { Services } from '../../service.ts';

export interface EventParameters {
  certificateId: ZerlinTokenId;
  passphrase?: string;
  query?: ConsolidatedCertificateRequest;
}

/** URL of the issuer's RPC server, or a promise of it. */
export type Endpoint = string | undefined | Promise<string | undefined>;

type Needed =
  | 'contracts'
  | 'identities'
  | 'pastEvents'
  | 'details'
  | 'utils'
  | 'authenticity'
  | 'http'
  | 'authentification'
  | 'cache'
  | 'events';

/** The certificate's transfers with each receiver's identity, oldest first. */
export async function readTransfers(
  { pastEvents, identities }: Services<'pastEvents' | 'identities'>,
  parameters: Omit<EventParameters, 'passphrase'>,
): Promise<TransferEventSummary[]> {
  const transfers = await pastEvents.getPastEvents(
    ContractName.smartAssetContract,
    blockchainEventsName.smartAsset.transfer,
    { filter: { _tokenId: parameters.certificateId }, fromBlock: 0, toBlock: 'latest' },
  );
  return Promise.all(
    transfers.sort(sortEvents).map(async (transfer) => ({
      ...transfer,
      identity: await identities.getIdentity({ ...parameters, address: transfer.returnValues['_to'] as string }),
    })),
  );
}

/** The events that issuers recorded, oldest first. Fails if any of them can't be read from the chain. */
export async function readZerlinEvents(
  services: Services<Needed>,
  { passphrase, ...parameters }: EventParameters,
): Promise<ProtocolEventSummary[]> {
  const { certificateId, query } = parameters;
  const { events, details } = services;
  const endpoint = deferRejection(details.getIssuerServer(parameters));
  const lists = deferRejection(
    Promise.all([
      events.getValidateEvents(certificateId, endpoint, passphrase),
      events.getPendingEvents(certificateId, endpoint, passphrase),
    ]),
  );
  // An issuer whose identity can't be read may have a server: its events are listed, with unchecked contents.
  const hasServer = await endpoint.then(Boolean, () => true);
  if (!hasServer) return [];

  const languages = query?.advanced?.languages;
  return (await lists)
    .flat()
    .sort(orderZerlinEvents)
    .map((event) => (languages && isSchemai18n(event.content.data) ? replaceLanguage(event, languages) : event));
}

export const orderZerlinEvents = (left: ProtocolEventSummary, right: ProtocolEventSummary): number =>
  left.timestamp - right.timestamp;

/** One event, with its content if the issuer's server gives it. */
export async function readZerlinEvent(
  { contracts, identities, pastEvents, utils, authenticity, http, authentification, cache }: Services<Needed>,
  zerlinEventId: ZerlinTokenId,
  certificateId: ZerlinTokenId,
  endpoint: Endpoint,
  pending: boolean,
  passphrase?: string,
): Promise<ProtocolEventSummary> {
  const onChain = contracts.existing('eventContract').methods.getEvent(zerlinEventId).call();
  const [identity, timestamp, content] = await Promise.all([readIssuer(), readTime(), readContent()]);
  const { isApproved: isIdentityVerified, isAuthentic: isIdentityAuthentic, imprint } = identity;
  const issuer = { identity, isIdentityAuthentic, isIdentityVerified, imprint };
  return { certificateId, timestamp, issuer, zerlinEventId, content, pending };

  async function readIssuer() {
    return identities.getIdentity({ address: (await onChain).provider, query: { issuer: true } });
  }

  async function readTime(): Promise<number> {
    const [created] = await pastEvents.getPastEvents(
      ContractName.eventContract,
      blockchainEventsName.zerlinEvent.eventCreated,
      { filter: { _eventId: zerlinEventId }, fromBlock: 0, toBlock: 'latest' },
    );
    if (!created) throw new Error(`The chain does not know when event ${zerlinEventId} was created`);
    return created.timestamp ?? utils.getTimestampFromBlock(created.blockNumber);
  }

  async function readContent(): Promise<ProtocolContentSummary> {
    const nothing = { data: undefined, imprint: undefined, isAuthentic: false, raw: undefined };
    const { imprint } = await onChain;
    try {
      const raw = await readDocument();
      return raw ? { ...(await authenticity.verify(raw, imprint)), imprint, raw } : nothing;
    } catch {
      // Anybody can record an event: a content that can't be checked must not make the whole history fail.
      return { ...nothing, isUnchecked: true };
    }
  }

  async function readDocument(): Promise<ContentDocument | undefined> {
    const proof = await authentification.generateAuthentificationHeader(certificateId, passphrase);
    const server = await endpoint;
    if (!server) return undefined;
    const params = { eventId: zerlinEventId, certificateId, authentification: proof };
    const read = () => http.RPCCall(server, 'event.read', params);
    const { result } = await cache.unlessTooLarge(`event/${zerlinEventId}`, read);
    return (result ?? undefined) as ContentDocument | undefined;
  }
}
