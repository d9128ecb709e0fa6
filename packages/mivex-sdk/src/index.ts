export { network } from './data/network.ts';
export type * from './models/index.ts';
