import type { RoomId, StrategiesReturn } from '../models/index.ts';
import type { RoomService } from './room-service.ts';

/** Questions about several rooms. */
export class RoomsService {
  readonly #room: RoomService;

  constructor(room: RoomService) {
    this.#room = room;
  }

  /** The verdicts, in the order of the ids. */
  canJoin(roomIds: readonly RoomId[]): Promise<StrategiesReturn[]> {
    return Promise.all(roomIds.map((roomId) => this.#room.canJoin({ roomId })));
  }

  // Part of the interface, but the servers offer nothing for them yet.
  getRooms(): undefined {
    return undefined;
  }

  createRoom(): undefined {
    return undefined;
  }

  leaveRoom(_rooms?: readonly RoomId[]): undefined {
    return undefined;
  }
}
