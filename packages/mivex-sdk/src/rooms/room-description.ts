import type { NFTROOM, RoomId } from '../models/index.ts';
import type { FetchRoomService } from '../network/fetch-room-service.ts';

/** Names a room in a request. */
export interface Room {
  roomId: RoomId;
}

export interface Section extends Room {
  sectionId: string;
}

/** The description of a room. Throws where `fetchRoom` answers with nothing. */
export async function descriptionOf(roomId: RoomId, rooms: FetchRoomService): Promise<NFTROOM> {
  const room = await rooms.fetchRoom(roomId);
  if (!room) throw new Error(`The description of room ${roomId} could not be read`);
  return room;
}
