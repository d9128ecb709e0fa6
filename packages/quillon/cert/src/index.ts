export type { Path, Recipe } from '@quillon/merkle';
export { Cert, type CertConfiguration } from './cert.ts';
export * from './data.ts';
export type { SchemaNode } from './schema.ts';
