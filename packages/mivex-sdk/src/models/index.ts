export type * from './network-parameters.ts';
export type * from './nft-room.ts';
export type * from './recommended-or-featured-room.ts';
export type * from './signature-v4.ts';
export type * from './strategy-return.ts';
export type * from './strategy.ts';
export type * from './user-profile.ts';
