import { isRecord } from '@zerlin/zerlinjs/kit';
import { sha256, toBytes } from 'viem';
import type { Strategy } from '../models/index.ts';
import { TimedCache } from './timed-cache.ts';

// Anybody can open a room, and write megabytes into a check. So all callers share one copy, whose digest is taken once.

/** Milliseconds, as long as a verdict can hold. */
const lifetime = 60_000;

/** The read-only copies by digest, as a room is read again and again. */
const copies = new TimedCache<Strategy>();
/** The copy of each check in a description. */
const copyOf = new WeakMap<Strategy, Strategy>();
const digests = new WeakMap<Strategy, string>();

/** A check for one caller. The record and its `params` are the caller's own, but what lies in these is read-only. */
export function checkFor(addresses: readonly string[], check: Strategy): Strategy {
  let copy = copyOf.get(check);
  // An app can change a description that it has added itself.
  if (!copy || !isSame(check, copy)) {
    const digest = takeDigest(check);
    const known = copies.get(digest);
    copy = known && isSame(check, known) ? known : readOnly(check);
    copies.set(digest, copy, lifetime);
    copyOf.set(check, copy);
    digests.set(copy, digest);
  }
  const own: Strategy = { ...copy, addresses: [...addresses] };
  if (isRecord(copy.params)) own.params = { ...copy.params };
  digests.set(own, digests.get(copy)!);
  return own;
}

/** Equal for checks that differ only in the order of their members, the caller's addresses and the token id. */
export const digestOf = (check: Strategy): string => digests.get(check) ?? takeDigest(check);

/** The number of members in a check and its `params`, of which each caller gets a copy. */
export const countMembers = (check: Strategy): number =>
  Object.keys(check).length + (isRecord(check.params) ? Object.keys(check.params).length : 0);

function takeDigest(check: Strategy): string {
  const text = JSON.stringify({ ...check, addresses: undefined, tokenId: undefined }, (_name, value: unknown) =>
    isRecord(value) ? sortMembers(value) : value,
  );
  return sha256(toBytes(text));
}

/** The copy has the texts of the original, so that comparing the two takes no time. */
function readOnly<Value>(value: Value): Value {
  if (Array.isArray(value)) return Object.freeze(value.map(readOnly)) as Value;
  if (!isRecord(value)) return value;
  return Object.freeze(
    Object.fromEntries(Object.entries(value).map(([name, inner]) => [name, readOnly(inner)])),
  ) as Value;
}

const sortMembers = (record: Record<string, unknown>): Record<string, unknown> =>
  Object.fromEntries(Object.entries(record).sort(([one], [other]) => (one < other ? -1 : 1)));

/** Not by a library: they read members such as "constructor", and a forged description can have those too. */
function isSame(one: unknown, other: unknown): boolean {
  if (one === other) return true;
  if (Array.isArray(one) && Array.isArray(other)) {
    return one.length === other.length && one.every((value, position) => isSame(value, other[position]));
  }
  if (!isRecord(one) || !isRecord(other)) return false;
  const names = Object.keys(one);
  return names.length === Object.keys(other).length && names.every((name) => isSame(one[name], other[name]));
}
