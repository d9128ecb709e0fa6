import { expect, it } from 'vitest';
import { HandledCodes } from './handled-codes';

// A character is a frame: a letter is a code, a dot is none.
it.each([
  ['stays in view', 'a'.repeat(30), 'a', true],
  ['is lost for a few frames, again and again', 'a......a......a......a..', 'a', true],
  ['alternates with another', 'abababab', 'ab', true],
  ['is taken away', `aa${'.'.repeat(12)}`, 'a', false],
  ['is taken away and shown again', `aa${'.'.repeat(12)}a`, 'aa', false],
  ['returns after another one', `a${'b'.repeat(12)}a`, 'aba', false],
])('a code that %s', (_case, frames, handled, isAnyInView) => {
  const codes = new HandledCodes();

  expect([...frames].filter((frame) => codes.isNew(frame === '.' ? undefined : frame)).join('')).toBe(handled);
  expect(codes.isAnyInView()).toBe(isAnyInView);
});
