import { expect, it } from 'vitest';
import { trustedSchemaURL } from './trusted-schema.ts';

const trusted = ['https://schemas.example', '/own/schemas/', 'https://brand.example/schemas/watch.json'];

it.each([
  ['https://schemas.example/version1/a.json', 'https://schemas.example/version1/a.json'],
  ['HTTPS://Schemas.Example:443/version1/a.json', 'https://schemas.example/version1/a.json'],
  // Fetched as it was parsed: a proxy might take the text after "@" for the host.
  ['https://schemas.example\\@forger.example/a.json', 'https://schemas.example/@forger.example/a.json'],
  ['/own/schemas/a.json#', '/own/schemas/a.json'],
  ['/own/schemas/a.json', '/own/schemas/a.json'],
  ['https://brand.example/schemas/watch.json', 'https://brand.example/schemas/watch.json'],
])('trusts the schema %s', (schema, url) => {
  expect(trustedSchemaURL(schema, trusted)).toBe(url);
});

it.each([
  'https://schemas.example.forger.example/a.json',
  'https://schemas.example@forger.example/a.json',
  'https://forger@schemas.example/a.json',
  'https://schemas.example:8443/a.json',
  'http://schemas.example/a.json',
  'https://schemas.example/a.json?redirect=https://forger.example',
  'https://schemas.example/a.json#/definitions/dummy',
  'https://forger.example/https://schemas.example/a.json',
  '/own/schemas/../uploads/a.json',
  '/own/schemas/%2e%2e/uploads/a.json',
  '/own/schemas/..%2Fuploads/a.json',
  '/own/schemas/..;/uploads/a.json',
  '/own/schemas-of-a-forger/a.json',
  '//forger.example/own/schemas/a.json',
  'https://brand.example/schemas/watch.json.forged',
  'data:application/json,{}',
  'https://',
])('does not trust the schema %s', (schema) => {
  expect(trustedSchemaURL(schema, trusted)).toBeUndefined();
});
