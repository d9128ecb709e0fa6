// A separate entry, so that an app can import these without loading the whole SDK.
export { askAgain } from './core/libs/promise/ask-again.ts';
export { askAhead } from './core/libs/promise/ask-ahead.ts';
export { HandOver } from './core/libs/promise/hand-over.ts';
export { mapWithLimit } from './core/libs/promise/map-with-limit.ts';
export { memoizeFetch } from './core/libs/promise/memoize-fetch.ts';
export { runInQueue } from './core/libs/promise/run-in-queue.ts';
export { withTimeout } from './core/libs/promise/with-timeout.ts';
