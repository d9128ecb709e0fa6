/** For an address inside CSS's `url()`, which a parenthesis would end. */
export const urlEncodeParenthesis = (url: string): string => url.replaceAll('(', '%28').replaceAll(')', '%29');
