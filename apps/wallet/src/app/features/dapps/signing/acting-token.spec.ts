import { JWTGeneric } from '@zerlin/zerlinjs/kit';
import { stringToHex } from 'viem';
import { beforeEach, expect, it, vi } from 'vitest';
import { address, otherAddress } from '../../../../../test/wallets';
import { endOfToken } from './acting-token';

const now = Date.UTC(2030, 0, 1);
const inMinutes = (minutes: number): number => now + minutes * 60_000;
const week = 7 * 24 * 60;

const access = { iss: address, scope: 'all', exp: inMinutes(5), iat: now, chain: 'mainnet', sub: 'wallet' };
const rooms = { iss: address, exp: inMinutes(week), sub: otherAddress, iat: now };
const unsigned = (payload: object, header: object = { typ: 'JWT', alg: 'ETH' }): string =>
  [header, payload].map(JWTGeneric.base64Stringified).join('.');
/** Some servers read on behind the sign. */
const withSign = unsigned(access).replace('.eyJ', '.eyJ=');

beforeEach(() => {
  vi.useFakeTimers({ now });
  return () => vi.useRealTimers();
});

it.each([
  ['an access token', unsigned(access), access.exp],
  ['its bytes', stringToHex(unsigned(access)), access.exp],
  [
    'one for URLs',
    unsigned({ ...access, note: 'ÿ>?' }).replace(/[+/=]/g, (character) => ({ '+': '-', '/': '_' })[character] ?? ''),
    access.exp,
  ],
  ['one with another header', unsigned(access, {}), access.exp],
  ['one with a text as its header', `Land ahoy.${JWTGeneric.base64Stringified(access)}`, access.exp],
  ['one before other text', `${unsigned(access).replace(/=*$/, '=')} wants you to sign in`, access.exp],
  ['one with an equals sign inside', withSign, access.exp],
  ['the same before other text', `${withSign.replace(/=*$/, '=')} wants you to sign in`, access.exp],
  ['one with a character that some servers ignore', unsigned(access).replace('.eyJ', '.eyJ-'), access.exp],
  ['an authorization for the rooms', unsigned(rooms), rooms.exp],
  ['a token that has expired', unsigned({ ...access, exp: now - 1 }), undefined],
  ['a signed token', `${unsigned(access)}.0x12`, undefined],
  ['a text', 'Land ahoy. Cast anchor = wait', undefined],
  ['numbers', 'MTIz.MTIz', undefined],
])('knows until when a signature of it acts for the wallet: %s', (_, message, end) => {
  expect(endOfToken(message)).toBe(end);
});

it.each([
  ['an access token for 10 minutes', { ...access, exp: inMinutes(10) }],
  ['an authorization for 8 days', { ...rooms, exp: inMinutes(week + 24 * 60) }],
  ['an authorization that is an access token, too', { ...rooms, subId: 42 }],
  ['no end', { ...access, exp: undefined }],
  ['the end 0, which counts as none', { ...access, exp: 0 }],
  ['an end that no time is later than', { ...access, exp: 'never' }],
])('refuses a token that would last longer than the wallet’s own: %s', (_, payload) => {
  expect(() => endOfToken(unsigned(payload))).toThrow('valid for too long');
});
