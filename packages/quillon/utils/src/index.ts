export { keccak256, sha } from './digests.ts';
export { fetch } from './fetch.ts';
export { toFloat, toInteger, toSeconds } from './numbers.ts';
export { toString } from './to-string.ts';
