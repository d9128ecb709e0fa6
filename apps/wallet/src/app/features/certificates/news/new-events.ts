import { serverClock } from '@zerlin/zerlinjs/clock';
import { firstValueFrom } from 'rxjs';
import type { ContractEventLog } from '../indexing/indexing-records';
import type { Cursor, WatcherCursors } from './watcher-cursors';

/**
 * How many events of earlier replies are remembered: the next reply can list the newest a second time, and one that took
 * minutes can come after a newer one.
 */
const eventsToRemember = 100;

/** The most events kept of the last reply: a megabyte, so that a stranger leaves room for the wallet's markers. */
const listedToRemember = 10_000;

/** Milliseconds by which the API may list one event later than a newer one: a network's index can be hours behind. */
const longestLag = 3 * 24 * 60 * 60 * 1000;

/** The answer to a query of the event watcher. */
export interface Reply {
  cursor: Cursor;
  /** The API's time after which the events were recorded. */
  createdAfter: number;
  /** When the query was sent. The API's time may have been a guess. */
  askedAt: { api: number; device: number };
  events: ContractEventLog[];
}

/** Moves the cursors past the replies, and returns their events that are news. */
export async function takeNewEvents(
  cursors: WatcherCursors,
  replies: readonly Reply[],
): Promise<Partial<Record<Cursor, ContractEventLog[]>>> {
  const news = replies.map(async (reply) => [reply.cursor, await newsIn(reply, cursors)] as const);
  return Object.fromEntries(await Promise.all(news));
}

async function newsIn(
  { cursor, createdAfter, askedAt, events }: Reply,
  cursors: WatcherCursors,
): Promise<ContractEventLog[]> {
  const recent = await recentOf(cursors, cursor, events);
  const announced = new Set((await firstValueFrom(cursors.announced.get()))[cursor]);
  const listed = new Map(recent.map((event) => [keyOf(event), event]));
  const older = [...announced].filter((key) => !listed.has(key));
  const remembered = [...older.slice(-eventsToRemember), ...[...listed.keys()].slice(-listedToRemember)];
  await cursors.announced.update((all) => ({ ...all, [cursor]: remembered }));
  // The next reply lists what has come since this query was sent. Both ways to reckon that time can be off, by a first
  // guess or by a sleep, so the earlier one counts.
  const askedAtByReply = serverClock.now() - Date.now() + askedAt.device;
  cursors.upsertDateCursor(cursor, Math.max(createdAfter, Math.min(askedAt.api, askedAtByReply)));
  return [...listed].filter(([key]) => !announced.has(key)).map(([, event]) => event);
}

/**
 * Leaves out events from long before the newest one that was listed until now: the API lists them again after it has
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
