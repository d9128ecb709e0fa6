export type { Path, Recipe } from '@quillon/merkle';
export { Cert, type CertConfiguration } from './cert.ts';
export * from './data.ts';
export { countValues, type SchemaNode } from './schema.ts';
export { yieldToEventLoop } from './yield-to-event-loop.ts';
