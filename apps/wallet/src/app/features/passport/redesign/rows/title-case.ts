/** Leaves the other letters as they are: they may belong to a brand's name. */
export const titleCase = (title: string): string =>
  title.replace(/(^|\s)\p{Ll}/gu, (beginning) => beginning.toUpperCase());
