import { beginningOf } from './beginning-of';

const longestName = 60;

/** Makes a name that a stranger has chosen safe inside a sentence: short, and without marks that reorder the text. */
export const plainName = (name: string): string =>
  beginningOf(
    name
      .replace(/[\u202A-\u202E\u2066-\u2069]/g, '')
      .replace(/\s+/g, ' ')
      .trim(),
    longestName,
  );
