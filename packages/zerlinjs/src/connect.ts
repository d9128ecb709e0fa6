// A separate entry: the code that opens recovery phrases is an eighth of the SDK, and a page that only reads needs none.
export { connect } from './core/zerlin/connect.ts';
export { shareMemory } from './core/wallet/root.ts';
