/**
 * Capitalises each word of a heading, while the app is in English: other languages don't do so. The other letters stay
 * as they are, because they may belong to a brand's name.
 */
export const titleCase = (title: string): string =>
  document.documentElement.lang.startsWith('en')
    ? title.replace(/(^|\s)\p{Ll}/gu, (beginning) => beginning.toUpperCase())
    : title;
