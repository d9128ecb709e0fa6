import { expect, it } from 'vitest';
import { shuffle } from './shuffle';

it('leaves no word at its place, and loses none', () => {
  const words = Array.from({ length: 12 }, (_, place) => `${place}`);
  for (let time = 0; time < 100; time++) {
    const shuffled = shuffle(words);
    expect(shuffled.filter((word, place) => word === words[place])).toEqual([]);
    expect(shuffled.toSorted()).toEqual(words.toSorted());
  }
});
