import type { RoomId } from '../models/index.ts';

/** One text for all that the contract reads as one id: "7", "07" and "0x7" name the same room. */
export function toRoomId(roomId: RoomId): RoomId {
  if (typeof roomId === 'number') return roomId;
  try {
    return BigInt(roomId).toString();
  } catch {
    return roomId;
  }
}
