import type { NFTROOM } from './nft-room.ts';

/** A room in one of the directory's lists. */
export interface RecommendedOrFeaturedRoom {
  roomId: string;
  roomDetails: NFTROOM;
  [member: string]: unknown;
}
