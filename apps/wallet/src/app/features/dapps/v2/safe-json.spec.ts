import { expect, it } from 'vitest';
import { safeJsonParse, safeJsonStringify } from './safe-json';

it.each([
  ['{"id":1798348292302336,"params":["12"]}', { id: 1798348292302336, params: ['12'] }],
  ['{"id":1798348292302336123}', { id: 1798348292302336123n }],
  ['[12345678901234567890,["7"]]', [12345678901234567890n, ['7']]],
  ['no JSON', 'no JSON'],
])('reads %s as the library does', (text, value) => {
  expect(safeJsonParse(text)).toEqual(value);
  expect(safeJsonParse(safeJsonStringify(value))).toEqual(value);
});

it('reads a long row of digits at once', () => {
  const text = JSON.stringify('7'.repeat(1_000_000));
  expect(safeJsonStringify([safeJsonParse(text)])).toBe(`[${text}]`);
});
