import { expect, it } from 'vitest';
import { readPeer } from './peer';

it.each([undefined, {}, { metadata: null }, { metadata: { name: { en: 'Harbour' }, url: 7, icons: 'logo.png' } }])(
  'knows nothing of an app that describes itself by %j',
  (client) => {
    expect(readPeer(client)).toMatchObject({ name: '', url: '' });
  },
);
