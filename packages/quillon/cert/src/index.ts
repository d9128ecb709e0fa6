export type { Path, Recipe } from '@quillon/merkle';
export { breathe } from './breathe.ts';
export { Cert, type CertConfiguration } from './cert.ts';
export * from './data.ts';
export { countValues, type SchemaNode } from './schema.ts';
