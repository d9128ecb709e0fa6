/** A text that is one URL and nothing else. */
const url = /^[a-z][a-z\d+.-]*:\/\/\S*$/i;
/** Stricter than for free text, because paths and host names are made of words too. */
const wordsInUrl = /(?:[a-z]{1,20}(?:%20|%2C|%0A|[+,]){1,3}){11}[a-z]/i;
/** Letters, perhaps after the word's number in a list. */
const word = /^\d{0,2}[\p{L}\p{M}]+$/u;

/** True for twelve or more words. The word list is not consulted: a phrase with a typing error is still a secret. */
export function looksLikeRecoveryPhrase(text: string): boolean {
  if (url.test(text.trim())) return wordsInUrl.test(text);
  return text.split(/[^\p{L}\p{M}\d]+/u).filter((piece) => word.test(piece)).length >= 12;
}
