const letters = 'abcdefghijklmnopqrstuvwxyz';

/** A lower-case letter or a digit. */
export function getRandomCharacter(letterOnly = false): string {
  const characters = letterOnly ? letters : `${letters}0123456789`;
  return characters[getRandomInt(0, characters.length)]!;
}

/** A uniformly distributed integer from `min` (inclusive) to `max` (exclusive). */
export function getRandomInt(min: number, max: number): number {
  const first = Math.ceil(min);
  const count = Math.floor(max) - first;
  const end = 2 ** 32 - (2 ** 32 % count);
  const drawn = new Uint32Array(1);
  do {
    crypto.getRandomValues(drawn);
  } while (drawn[0]! >= end);
  return first + (drawn[0]! % count);
}
