export { deepFreeze, isNullOrUndefined, sortEvents } from './core/libs/helpers.ts';
export { isPrivateKeyValid } from './core/libs/private-key.ts';
