import type { RoomId } from '../models/index.ts';

/** The largest id has 78 digits. Reading a million of them takes a server half a second. */
const longest = 100;

/**
 * One text for all that the contract reads as one id: "7", "07" and "0x7" name the same room. Nothing for a text that is too
 * long to name one.
 */
export function toRoomId(roomId: RoomId): RoomId | undefined {
  if (typeof roomId === 'number') return roomId;
  if (String(roomId).length > longest) return undefined;
  try {
    return BigInt(roomId).toString();
  } catch {
    return roomId;
  }
}
