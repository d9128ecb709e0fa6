import { hexToBytes, isHash, isHex, type Hex } from 'viem';

/** The text that hex bytes spell. Anything else, bytes that are no UTF-8 included, stays as it came. */
export function textOfBytes(data: string): string {
  if (!isHex(data) || data === '0x' || data.length % 2) return data;
  try {
    return new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(hexToBytes(data));
  } catch {
    return data;
  }
}

/** Whether 32 bytes are to be signed that spell no text: the hash of an order, for example, that gives coins away. */
export function isUnreadableHash(message: string): boolean {
  const text = textOfBytes(message);
  if (text === message && isHash(message)) return true;
  return new TextEncoder().encode(text).length === 32 && controlCharacter.test(text);
}

/** A control character or an unassigned one: neither stands in a text. */
const controlCharacter = /[^\P{C}\p{Cf}\s]/u;

/**
 * The data of a transaction, one character a byte. Data that is no ASCII text, such as a contract's call, stays hex:
 * with accented letters, the approval of a token's spender could be written to read as a greeting.
 */
export function characterPerByte(data: Hex): string {
  const text = Array.from(hexToBytes(data), (byte) => String.fromCharCode(byte)).join('');
  return /^[\t\n\r -~]*$/.test(text) ? showHidden(text) : data;
}

const emoji = String.raw`\p{Extended_Pictographic}[\u{1f3fb}-\u{1f3ff}]?\ufe0f?`;
/** Characters that have no shape of their own, or reorder the text around them. */
const hidden = String.raw`[^\P{C}\n\t]|[\p{Zl}\p{Zp}\p{Default_Ignorable_Code_Point}\u2800]`;
/** Marks such as accents that are piled up on one letter, until they cover other lines. No language needs so many. */
const pile = /(\p{M}{4})(\p{M}+)/gu;
const emojiOrHidden = new RegExp(String.raw`${emoji}(?:\u200d${emoji})*|((?:${hidden})+)`, 'gu');

/**
 * Shows what could hide or reorder a text that a user is asked to sign: invisible characters and those that change the
 * reading direction as their codes, and long runs of blanks, blank lines or accents as their number.
 */
export const showHidden = (text: string): string =>
  text
    .replaceAll('\r\n', '\n')
    .replace(emojiOrHidden, (run, hidden?: string) => (hidden ? codesOf(hidden) : run))
    .replace(pile, (_, marks: string, others: string) => marks + mark('◌', [...others].length))
    .replace(/\n(?:[^\S\n]*\n){3,}/g, (run) => `\n${mark('↵', run.split('\n').length - 2)}\n`)
    .replace(/[^\S\n]{40,}/g, (run) => ` ${mark('␣', run.length)} `);

/** Many different hidden characters in a row are only counted, as accents are: codes would push other text away. */
function codesOf(run: string): string {
  const same = run.match(/(.)\1*/gsu) ?? [];
  if (same.length > 20) return mark(`${codeOf(run)}…`, [...run].length);
  return same.map((characters) => mark(codeOf(characters), [...characters].length)).join('');
}

const mark = (name: string, times: number): string => (times > 1 ? `[${name} × ${times}]` : `[${name}]`);

const codeOf = (character: string): string =>
  `U+${character.codePointAt(0)!.toString(16).toUpperCase().padStart(4, '0')}`;

/**
 * Ends at the last line break, else at the last blank, else anywhere but before an accent or a joiner. With the last
 * alternative nothing is left out.
 */
const piece = /[^]{1,1000}$|[^]{1,1000}\n|[^]{1,1000}\s|[^]{1,1000}(?![\p{M}\u200d])|[^]/gu;

/** Cuts a text into pieces that a browser can lay out one by one. The time for a single one grows with its square. */
export const piecesOf = (text: string): readonly string[] => text.match(piece) ?? [];
