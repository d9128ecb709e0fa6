import { expect, it } from 'vitest';
import { HandledCodes } from './handled-codes';

// A character is a frame: a letter is a code, a dot is none. "!" answers the code "a", and "|" closes the scanner and opens it anew.
it.each([
  ['stays in view', 'a'.repeat(30), 'a', true],
  ['is lost for a few frames, again and again', 'a......a......a......a..', 'a', true],
  ['alternates with another', 'abababab', 'ab', true],
  ['is taken away', `aa${'.'.repeat(12)}`, 'a', false],
  ['is taken away and shown again', `aa${'.'.repeat(12)}a`, 'aa', false],
  ['returns after another one', `a${'b'.repeat(12)}a`, 'aba', false],
  ['stays in view while the scanner is closed', 'a|a', 'aa', false],
  ['was answered, and stays in view while the scanner is closed', 'a!|a|a', 'a', true],
  ['was answered, and is found again late', `a!|${'.'.repeat(30)}a${'.'.repeat(11)}a|a`, 'a', true],
  ['was answered, and makes way for the next', 'a!|aba', 'ab', true],
  ['was answered, and is not there any more', `a!|b${'.'.repeat(12)}`, 'ab', false],
  ['was answered, taken away and shown again', `a!|a${'.'.repeat(12)}a`, 'aa', false],
])('a code that %s', (_case, frames, handled, isAnyInView) => {
  const codes = new HandledCodes();

  const isHandled = (frame: string): boolean => {
    if (frame === '!') codes.markAsAnswered('a');
    else if (frame === '|') codes.forgetUnanswered();
    else return codes.isNew(frame === '.' ? undefined : frame);
    return false;
  };

  expect([...frames].filter(isHandled).join('')).toBe(handled);
  expect(codes.isAnyInView()).toBe(isAnyInView);
});
