import { blockchainEventsName } from '../../../../models/chain-events.ts';
import { ContractName } from '../../../../models/contracts.ts';
import type { ContentDocument } from '../../../../models/documents.ts';
import type { ProtocolContentSummary, ProtocolEventSummary } from '../../../../models/event.ts';
import { StoreNamespace } from '../../../../models/store.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { isSameAddress } from '../../../libs/addresses.ts';
import { deferRejection } from '../../../libs/promise/defer-rejection.ts';
import { mapWithLimit } from '../../../libs/promise/map-with-limit.ts';
import { memoizeFetch } from '../../../libs/promise/memoize-fetch.ts';
import type { Services } from '../../service.ts';
import type { Authentification } from '../zerlin-authentification-service/zerlin-authentification-service.ts';
import { readUntil, readsAtOnce, unreadIdentity } from './read-limits.ts';

/** An event of a certificate, as the chain lists it. */
export interface ListedEvent {
  zerlinEventId: ZerlinTokenId;
  pending: boolean;
}

interface RecordedEvent extends ListedEvent {
  timestamp: number;
  /** Who recorded it. */
  provider: string;
  imprint: string;
  /** The brand or an approved issuer recorded it. Any other issuer may be a stranger to the owner. */
  isTrusted: boolean;
}

/** What it takes to read the contents of a certificate's events. */
export interface EventSource {
  certificateId: ZerlinTokenId;
  /** URL of the RPC server of the certificate's issuer, or a promise of it. */
  endpoint: string | undefined | Promise<string | undefined>;
  passphrase?: string;
}

export type Needed =
  'authentification' | 'authenticity' | 'cache' | 'contracts' | 'details' | 'http' | 'identities' | 'pastEvents';

/** Milliseconds for the events of the brand and of approved issuers, after which the rest counts as unread. */
const timeLimit = 18_000;
/** Milliseconds for all others together: anybody can record any number of events on any certificate. */
const strangersTimeLimit = 3000;

const nothing: ProtocolContentSummary = { data: undefined, imprint: undefined, isAuthentic: false, raw: undefined };
const unreadContent = { ...nothing, isUnchecked: true };

/** Gives each event with its content, if the issuer's server has that. Strangers' events are read last. */
export async function readRecordedEvents(
  services: Services<Needed>,
  source: EventSource,
  listed: readonly ListedEvent[],
): Promise<ProtocolEventSummary[]> {
  const recorded = await readFromChain(services, source.certificateId, listed);
  const readContent = contentReader(services, source);
  const readIdentity = memoizeFetch((address: string) =>
    services.identities.getIdentity({ address, query: { issuer: true } }),
  );
  const summaries = new Map<RecordedEvent, ProtocolEventSummary>();

  await summarise(timeLimit, ({ isTrusted }) => isTrusted);
  await summarise(strangersTimeLimit, ({ isTrusted }) => !isTrusted);
  return recorded.map((event) => summaries.get(event)!);

  async function summarise(limit: number, isMeant: (event: RecordedEvent) => boolean): Promise<void> {
    const end = performance.now() + limit;
    await mapWithLimit(recorded.filter(isMeant), readsAtOnce, async (event) => {
      const { provider, zerlinEventId, timestamp, pending } = event;
      const [identity, content] = await Promise.all([
        readUntil(end, () => readIdentity(provider), unreadIdentity(provider)),
        readUntil(end, () => readContent(event), unreadContent),
      ]);
      const { isApproved: isIdentityVerified, isAuthentic: isIdentityAuthentic, imprint } = identity;
      const issuer = { identity, isIdentityAuthentic, isIdentityVerified, imprint };
      const { certificateId } = source;
      summaries.set(event, { certificateId, timestamp, issuer, zerlinEventId, content, pending });
    });
  }
}

async function readFromChain(
  { contracts, details, identities, pastEvents }: Services<Needed>,
  certificateId: ZerlinTokenId,
  listed: readonly ListedEvent[],
): Promise<RecordedEvent[]> {
  if (!listed.length) return [];
  const { getEvent } = contracts.existing('eventContract').methods;
  const brand = deferRejection(details.getIssuerAddress(certificateId));
  const indexed = readTimes().catch(() => new Map<string, undefined>());
  return mapWithLimit(listed, readsAtOnce, async (event) => {
    const { provider, imprint, timestamp } = await getEvent(event.zerlinEventId).call();
    const isTrusted = isSameAddress(provider, await brand) || (await identities.wasApproved(provider));
    // The indexing service may not know the event yet.
    const time = (await indexed).get(String(event.zerlinEventId)) ?? Number(timestamp);
    return { ...event, provider, imprint, isTrusted, timestamp: time };
  });

  async function readTimes(): Promise<Map<string, number | undefined>> {
    const logs = await pastEvents.getPastEvents(
      ContractName.eventContract,
      blockchainEventsName.zerlinEvent.eventCreated,
      { filter: { _tokenId: certificateId }, fromBlock: 0, toBlock: 'latest' },
    );
    return new Map(logs.map(({ returnValues, timestamp }) => [String(returnValues['_eventId']), timestamp]));
  }
}

function contentReader(
  { authentification, authenticity, cache, http }: Services<Needed>,
  { certificateId, endpoint, passphrase }: EventSource,
) {
  let proof: Promise<Authentification> | undefined;

  return async ({ zerlinEventId, imprint, isTrusted }: RecordedEvent): Promise<ProtocolContentSummary> => {
    const kept = await cache.find<ContentDocument>(StoreNamespace.events, zerlinEventId);
    const known = kept && (await check(kept).catch(() => undefined));
    if (known?.isAuthentic) return known;
    try {
      const document = await readDocument(zerlinEventId);
      const content = document ? await check(document) : nothing;
      // Strangers could fill the cache.
      if (content.isAuthentic && isTrusted) {
        cache.set(StoreNamespace.events, zerlinEventId, structuredClone(document)).catch(() => undefined);
      }
      return content;
    } catch {
      // Anybody can record an event: a content that can't be checked must not make the whole history fail.
      return unreadContent;
    }

    async function check(raw: ContentDocument): Promise<ProtocolContentSummary> {
      return { ...(await authenticity.verify(raw, imprint)), imprint, raw };
    }
  };

  async function readDocument(eventId: ZerlinTokenId): Promise<ContentDocument | undefined> {
    const server = await endpoint;
    if (!server) return undefined;
    proof ??= authentification.generateAuthentificationHeader(certificateId, passphrase);
    const params = { eventId, certificateId, authentification: await proof };
    const read = () => http.RPCCall(server, 'event.read', params);
    const { result } = await cache.unlessTooLarge(`event/${eventId}`, read);
    return (result ?? undefined) as ContentDocument | undefined;
  }
}
