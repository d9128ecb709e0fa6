/** The contracts' interfaces by protocol version: what the chain encodes and decodes by, letter for letter. */
export * as V1 from './V1/index.ts';
export * as V2 from './V2/index.ts';
