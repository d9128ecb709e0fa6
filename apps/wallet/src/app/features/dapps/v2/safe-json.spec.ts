import { expect, it } from 'vitest';
import { safeJsonParse, safeJsonStringify } from './safe-json';

it.each([
  ['{"id":1798348292302336,"params":["12"]}', { id: 1798348292302336, params: ['12'] }],
  ['{"id":1798348292302336123}', { id: 1798348292302336123n }],
  ['[12345678901234567890,["7"]]', [12345678901234567890n, ['7']]],
  ['no JSON', 'no JSON'],
  [String.raw`["{\"amount\":1000000000000000000}"]`, ['{"amount":1000000000000000000}']],
  ['[0.12345678901234568]', [0.12345678901234568]],
])('reads %s', (text, value) => {
  expect(safeJsonParse(text)).toEqual(value);
  expect(safeJsonParse(safeJsonStringify(value))).toEqual(value);
});

it.each(['7', '"', '\\', '\n'])('reads a million times %j at once', (character) => {
  const text = character.repeat(1_000_000);
  expect(safeJsonParse(JSON.stringify([text]))).toEqual([text]);
  expect(safeJsonParse(`["${text}`)).toBe(`["${text}`);
});
