import { blockchainEventsName } from '../../../../models/chain-events.ts';
import { ContractName } from '../../../../models/contracts.ts';
import type { ProtocolEventSummary, TransferEventSummary } from '../../../../models/event.ts';
import type { ConsolidatedCertificateRequest } from '../../../../models/query.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { sortEvents } from '../../../libs/helpers.ts';
import { isSchemai18n, replaceLanguage } from '../../../libs/i18n-schema-language-manager.ts';
import { deferRejection } from '../../../libs/promise/defer-rejection.ts';
import { mapWithLimit } from '../../../libs/promise/map-with-limit.ts';
import { readContractList } from '../../../libs/read-contract-list.ts';
import type { Services } from '../../service.ts';
import { readUntil, readsAtOnce, unreadIdentity } from './read-limits.ts';
import { readRecordedEvents, type ListedEvent, type Needed } from './read-recorded-events.ts';

export interface EventParameters {
  certificateId: ZerlinTokenId;
  passphrase?: string;
  query?: ConsolidatedCertificateRequest;
}

/** Milliseconds for all identities: any former owner may have published one on a server that never answers. */
const identitiesTimeLimit = 8000;

/** The certificate's transfers with each receiver's identity, oldest first. Fails if there seem to be none. */
export async function readTransfers(
  { pastEvents, identities }: Services<'pastEvents' | 'identities'>,
  parameters: Omit<EventParameters, 'passphrase'>,
): Promise<TransferEventSummary[]> {
  const transfers = await pastEvents.getPastEvents(
    ContractName.smartAssetContract,
    blockchainEventsName.smartAsset.transfer,
    { filter: { _tokenId: parameters.certificateId }, fromBlock: 0, toBlock: 'latest' },
  );
  // Each certificate was transferred to its issuer, at least. The indexing service lists nothing while it is rebuilt.
  if (!transfers.length) throw new Error(`The transfers of certificate ${parameters.certificateId} are not known yet`);
  const end = performance.now() + identitiesTimeLimit;
  return mapWithLimit(transfers.sort(sortEvents), readsAtOnce, async (transfer) => {
    const address = transfer.returnValues['_to'] as string;
    const readIdentity = () => identities.getIdentity({ ...parameters, address });
    return { ...transfer, identity: await readUntil(end, readIdentity, unreadIdentity(address)) };
  });
}

/** The events that issuers recorded, oldest first. Fails if any of them can't be read from the chain. */
export async function readZerlinEvents(
  services: Services<Needed>,
  { passphrase, ...parameters }: EventParameters,
): Promise<ProtocolEventSummary[]> {
  const { certificateId, query } = parameters;
  const endpoint = deferRejection(services.details.getIssuerServer(parameters));
  const lists = Promise.all([false, true].map((pending) => listEvents(services, certificateId, pending)));
  const events = deferRejection(
    lists.then((listed) => readRecordedEvents(services, { certificateId, endpoint, passphrase }, listed.flat())),
  );
  // An issuer whose identity can't be read may have a server: its events are listed, with unchecked contents.
  const hasServer = await endpoint.then(Boolean, () => true);
  if (!hasServer) return [];

  const languages = query?.advanced?.languages;
  return (await events)
    .sort(orderZerlinEvents)
    .map((event) => (languages && isSchemai18n(event.content.data) ? replaceLanguage(event, languages) : event));
}

export const orderZerlinEvents = (left: ProtocolEventSummary, right: ProtocolEventSummary): number =>
  left.timestamp - right.timestamp;

/** The events that the owner has accepted, or those that are `pending`. A network without the contract has none. */
export async function listEvents(
  { contracts }: Services<'contracts'>,
  certificateId: ZerlinTokenId,
  pending: boolean,
): Promise<ListedEvent[]> {
  if (!contracts.eventContract) return [];
  const { methods } = contracts.eventContract;
  const [length, idAt] = pending
    ? [methods.pendingEventsLength, methods.pendingEvents]
    : [methods.eventsLength, methods.tokenEventsList];
  return readContractList(await length(certificateId).call(), async (index) => ({
    zerlinEventId: await idAt(certificateId, index).call(),
    pending,
  }));
}
