import type { Strategies } from './strategy.ts';

export type RoomId = string | number;

/** The description of a room, read from the URI of its token. */
export interface NFTROOM {
  /** Who may join the room. */
  strategies: Strategies;
  sections?: RoomSection[];
  /** URL of the room's JSON-RPC server. */
  endpoint: string;
  /** URL of the room's socket.io server. */
  notificationEndpoint: string;
  [member: string]: unknown;
}

/** A part of a room. Without rules of its own it has those of the room. */
export interface RoomSection {
  id: string;
  readStrategies?: Strategies;
  writeStrategies?: Strategies;
  [member: string]: unknown;
}
