import { createContainer } from './container.ts';

const { rights: rightService, fetchRoom: fetchRoomService } = createContainer();

/** Reads rooms and checks the rights of any address, without a proxy wallet. */
export const utils = { rightService, fetchRoomService };
