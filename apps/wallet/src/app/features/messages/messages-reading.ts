import type { Network } from '@zerlin/deployment';
import type { Reading } from '../../core/platform/reading';
import { isAbout, type EnrichedNotification } from './enriched-notification';

export type Status = Reading<unknown>['status'];

/** The messages of all certificates, with the state of their read. */
export interface MessagesReading extends Reading<EnrichedNotification[]> {
  /** The messages missing from `value`, each with the state that its thread shows. Absent if no list was read. */
  missing?: readonly (Pick<EnrichedNotification, 'network' | 'tokenId'> & { status: Status })[];
}

/** The messages about one certificate. Those about others may still be missing. */
export function threadOf(
  { status, value = [], missing }: MessagesReading,
  certificateId: string,
  network: Network,
): Reading<EnrichedNotification[]> {
  const isOwn = isAbout(certificateId, network);
  const ownStatus = missing ? worstOf(missing.filter(isOwn).map((message) => message.status)) : status;
  return { status: ownStatus, value: listIfKnown(ownStatus, value.filter(isOwn)) };
}

/** Undefined while nothing has been read: an empty list says that there is nothing. */
export const listIfKnown = <Item>(status: Status, list: Item[]): Item[] | undefined =>
  list.length || status === 'current' ? list : undefined;

/** The state of several reads together: `reading` comes first, as such a read may yet fail. */
export const worstOf = (states: readonly Status[]): Status =>
  (['reading', 'failed'] as const).find((status) => states.includes(status)) ?? 'current';
