/** At most `length` units of the text. An emoji or a letter with its accents is left out rather than halved. */
export const beginningOf = (text: string, length: number): string =>
  text.length > length ? text.slice(0, new Intl.Segmenter().segment(text).containing(length)!.index) : text;
