export type * from './network-parameters.ts';
export type * from './nft-room.ts';
export type * from './recommended-or-featured-room.ts';
export type * from './signature-v4.ts';
export * from './strategy-return.ts'; // also the values of `ErrorCode`
export type * from './strategy.ts';
export type * from './user-profile.ts';
