const longest = 300;

/** The beginning of a text that anybody could write. A mere slice would keep the whole text in memory. */
export const shorten = (text: string): string =>
  text.length > longest ? Array.from(text.slice(0, longest)).join('') : text;
