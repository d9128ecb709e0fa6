// A separate entry, so that an app can read other documents of the brands without loading the whole SDK.
export { isLarger, parseDocument, readDocument, TooLargeError } from './core/libs/bounded-document.ts';
