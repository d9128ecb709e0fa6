import type { Network } from '@zerlin/deployment';
import type { Reading } from '../certificates/held-certificate';
import { isAbout, keyOf, type EnrichedNotification } from './enriched-notification';

export type Status = Reading<unknown>['status'];

/** The messages of all certificates, with the state of their read. */
export interface MessagesReading extends Reading<EnrichedNotification[]> {
  /** The states of the certificates that lack messages, by their keys. Absent if the list itself was not read. */
  incomplete?: ReadonlyMap<string, Status>;
}

/** The messages about one certificate. Those about others may still be missing. */
export function threadOf(
  { status, value = [], incomplete }: MessagesReading,
  certificateId: string,
  network: Network,
): Reading<EnrichedNotification[]> {
  const ownStatus = incomplete ? (incomplete.get(keyOf(network, certificateId)) ?? 'current') : status;
  return { status: ownStatus, value: listIfKnown(ownStatus, value.filter(isAbout(certificateId, network))) };
}

/** Nothing read yet does not mean that there is nothing. */
export const listIfKnown = <Item>(status: Status, list: Item[]): Item[] | undefined =>
  list.length || status === 'current' ? list : undefined;

/** What is still being read may yet fail. */
export const worstOf = (states: readonly Status[]): Status =>
  (['reading', 'failed'] as const).find((status) => states.includes(status)) ?? 'current';
