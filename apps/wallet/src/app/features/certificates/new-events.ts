import { serverClock } from '@zerlin/zerlinjs/clock';
import { firstValueFrom } from 'rxjs';
import type { ContractEventLog } from './indexing-records';
import type { Cursor, WatcherCursors } from './watcher-cursors';

/**
 * How many events of earlier replies are remembered: the next reply can list the newest a second time, and one that took
 * minutes can come after a newer one.
 */
const eventsToRemember = 100;

/** Of the last reply, about a megabyte. A stranger can fill it, which must leave room for the wallet's markers. */
const listedToRemember = 10_000;

/** Milliseconds by which the API may list one event later than a newer one: a network's index can be hours behind. */
const longestLag = 3 * 24 * 60 * 60 * 1000;

/** Moves the cursor past the reply to a query sent at `askedAt`, a `Date.now()`, and returns its events that are news. */
export async function takeNewEvents(
  cursors: WatcherCursors,
  cursor: Cursor,
  askedAt: number,
  events: readonly ContractEventLog[],
): Promise<ContractEventLog[]> {
  const recent = await recentOf(cursors, cursor, events);
  const announced = new Set((await firstValueFrom(cursors.announced.get()))[cursor]);
  const listed = new Map(recent.map((event) => [keyOf(event), event]));
  const older = [...announced].filter((key) => !listed.has(key));
  const remembered = [...older.slice(-eventsToRemember), ...[...listed.keys()].slice(-listedToRemember)];
  await cursors.announced.update((all) => ({ ...all, [cursor]: remembered }));
  // The API's time of the query. Its reply has just told how far the device's clock is off.
  cursors.upsertDateCursor(cursor, serverClock.now() - Date.now() + askedAt);
  return [...listed].filter(([key]) => !announced.has(key)).map(([, event]) => event);
}

/**
 * Without what happened long before the newest event that was listed until now: the API lists that again after it has
 * rebuilt its index. The cursor does not tell, as it also moves in the middle of a rebuild.
 */
async function recentOf(
  cursors: WatcherCursors,
  cursor: Cursor,
  events: readonly ContractEventLog[],
): Promise<ContractEventLog[]> {
  const now = serverClock.now();
  const timeOf = ({ timestamp }: ContractEventLog): number => (timestamp ? Math.min(timestamp * 1000, now) : now);
  const stored = (await firstValueFrom(cursors.newest.get()))[cursor]!;
  const newest = stored <= now ? stored : await cursors.getDateCursor(cursor);
  const latest = events.reduce((time, event) => Math.max(time, timeOf(event)), newest);
  await cursors.newest.update((all) => ({ ...all, [cursor]: latest }));
  return events.filter((event) => timeOf(event) > newest - longestLag);
}

const keyOf = ({ network, transactionHash, returnValues }: ContractEventLog): string =>
  JSON.stringify([network, transactionHash, returnValues._tokenId, returnValues['_messageId']]);
