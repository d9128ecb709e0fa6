import { expect, it } from 'vitest';
import { looksLikeRecoveryPhrase } from './looks-like-recovery-phrase';

const words = 'legal winner thank year wave sausage worth useful legal winner thank yellow'.split(' ');
const numbered = (separator: string): string => words.map((word, index) => `${index + 1}${separator}${word}`).join(' ');

it.each([
  ['with a wrong word', words.with(3, 'yaer').join(' ')],
  ['in capitals, on separate lines', words.join('\r\n').toUpperCase()],
  ['with commas', words.join(',')],
  ['with hyphens', words.join('-')],
  ['numbered', numbered('. ')],
  ['numbered without a gap', numbered('')],
  ['as JSON', JSON.stringify({ words })],
  ['in another script', 'あいこくしん　'.repeat(12)],
  ['after an address', `https://brand.example/ ${words.join(' ')}`],
  ['inside an address', `com.zerlin.wallet://${encodeURIComponent(words.join(', '))}`],
])('recognises a phrase %s', (_, text) => {
  expect(looksLikeRecoveryPhrase(text)).toBe(true);
});

it.each([
  words.slice(1).join(' '),
  'https://www.brand.example/en/watches/the-new-meridian-in-green-and-gold?utm_campaign=spring+sale',
  'https://link.example/proof/12,a1b2c3d4e5f6',
  'A1B2C3D4E5F6A7B8C9D0E1F2A3B4',
])('lets %s pass', (text) => {
  expect(looksLikeRecoveryPhrase(text)).toBe(false);
});
