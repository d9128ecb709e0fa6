import { beginningOf } from './beginning-of';

const longestName = 60;

/** A stranger's name for a sentence of the wallet. It can neither push the rest out of sight nor turn its direction. */
export const plainName = (name: string): string =>
  beginningOf(
    name
      .replace(/[\u202A-\u202E\u2066-\u2069]/g, '')
      .replace(/\s+/g, ' ')
      .trim(),
    longestName,
  );
