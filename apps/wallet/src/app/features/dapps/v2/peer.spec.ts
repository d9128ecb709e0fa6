import { expect, it } from 'vitest';
import { readPeer } from './peer';

it.each([undefined, {}, { metadata: null }, { metadata: { name: { en: 'Harbour' }, url: 7, icons: 'logo.png' } }])(
  'knows nothing of an app that describes itself by %j',
  (client) => {
    expect(readPeer(client)).toMatchObject({ name: '', url: '' });
  },
);

it.each([
  ['nobody knows', undefined, 'https://harbour.test'],
  ['it is there', { origin: 'https://harbour.test', validation: 'VALID' }, 'https://harbour.test'],
  ['it is elsewhere', { origin: 'https://thief.test', validation: 'INVALID' }, 'https://thief.test'],
] as const)('names the site of an app that says it is at harbour.test: %s', (_, verified, url) => {
  const client = { metadata: { name: 'Harbour', url: 'https://harbour.test' } };
  expect(readPeer(client, verified && { verified: { verifyUrl: '', ...verified } })).toMatchObject({ url });
});
