// A separate entry, so that an app can share the clock without loading the whole SDK.
export { serverClock } from './core/libs/server-clock.ts';
