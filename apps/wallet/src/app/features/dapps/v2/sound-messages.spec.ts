import { expect, it } from 'vitest';
import { isTooDeep, readMessage } from './sound-messages';

const nested = (levels: number): string => '[{"a":'.repeat(levels / 2) + '1' + '}]'.repeat(levels / 2);

it.each([
  ['1,000 levels', nested(1000), false],
  ['1,002 levels', nested(1002), true],
  ['more levels than it closes', '['.repeat(1001), true],
  ['a long list', `[${'[{}],'.repeat(100_000)}[]]`, false],
  ['brackets in texts', JSON.stringify(['['.repeat(2000), '"{'.repeat(2000), '\\', '['.repeat(2000)]), false],
])('tells whether a message is too deep: %s', (_, json, isDeep) => {
  expect(isTooDeep(json)).toBe(isDeep);
});

const proposal = (proposer: unknown) => ({ id: 7, method: 'wc_sessionPropose', params: { proposer } });

it.each<[string, unknown, unknown]>([
  ['a response', { id: 7, result: true }, { id: 7, result: true }],
  ['no response to nothing', { id: 8, result: true }, undefined],
  [
    'a request without what only the wallet knows',
    {
      id: 7,
      method: 'ask',
      params: { relays: [], id: 8, topic: 'a', pairingTopic: 'a', attestation: 'a', encryptedId: 'a' },
    },
    { id: 7, method: 'ask', params: { relays: [] } },
  ],
  ['no request that is named like a session', { id: 'topic', method: 'ask', params: {} }, undefined],
  ['no request with half an id', { id: 7.5, method: 'ask', params: {} }, undefined],
  ['no request without parameters', { id: 7, method: 'ask' }, undefined],
  ['no request with a long method', { id: 7, method: 'x'.repeat(101), params: {} }, undefined],
  ['no request whose method is no text', { id: 7, method: ['ask'], params: {} }, undefined],
  ['a proposal of an app without a name', proposal({ metadata: {} }), proposal({ metadata: {} })],
  ['no proposal without a description of its app', proposal({ publicKey: 'a' }), undefined],
  ['no proposal without an app', proposal(undefined), undefined],
  ['no text', 'ask', undefined],
  ['no null', null, undefined],
])('reads %s', (_, message, read) => {
  expect(readMessage(message, (id) => id === 7)).toEqual(read);
});
