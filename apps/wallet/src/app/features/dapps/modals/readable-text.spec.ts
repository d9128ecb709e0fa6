import { stringToHex } from 'viem';
import { expect, it } from 'vitest';
import { characterPerByte, isUnreadableHash, piecesOf, showHidden, textOfBytes } from './readable-text';

it.each([
  ['bytes of a text', stringToHex('Grüezi 👋'), 'Grüezi 👋'],
  ['text', 'Hello', 'Hello'],
  ['text that spells more hex is decoded once', stringToHex('0x4869'), '0x4869'],
  ['a capital X', '0X4869', '0X4869'],
  ['half a byte', '0x486', '0x486'],
  ['bytes that are no UTF-8', '0xc0ffee', '0xc0ffee'],
  ['no bytes', '0x', '0x'],
])('reads a message: %s', (_, message, text) => {
  expect(textOfBytes(message)).toBe(text);
});

it.each([
  ['a hash', `0x1d49${'c7'.repeat(30)}`, true],
  ['a hash that happens to be UTF-8', `0x1d49${'07'.repeat(30)}`, true],
  ['the same bytes as text', `\x1dI${'\x07'.repeat(30)}`, true],
  ['a text of 32 letters', stringToHex('Sign in to the harbour: ref 1234'), false],
  ['two lines with an emoji', stringToHex('Sign in to harbour\r\n👩‍🚀.'), false],
  ['a longer code', `0x1d49${'c7'.repeat(31)}`, false],
  ['a text', 'Hello', false],
])('finds a hash that nobody can read: %s', (_, message, isFound) => {
  expect(isUnreadableHash(message)).toBe(isFound);
});

it.each([
  ['a plain message', 'Line 1\r\n\tLine 2\n\n\nLine 3', 'Line 1\n\tLine 2\n\n\nLine 3'],
  ['emoji and other scripts', '👨‍👩‍👧 ❤️ 👍🏽 été 日本 שלום', '👨‍👩‍👧 ❤️ 👍🏽 été 日本 שלום'],
  ['a change of direction', 'Pay \u202e0001\u202c', 'Pay [U+202E]0001[U+202C]'],
  ['invisible characters', 'a\u200bb\u3164c\u{e0041}\0', 'a[U+200B]b[U+3164]c[U+E0041][U+0000]'],
  ['accents that cover the lines above', `Pay 5 o${'\u0301'.repeat(99)}`, `Pay 5 o${'\u0301'.repeat(4)}[◌ × 95]`],
  ['many of them', `a${'\u200b'.repeat(999)}b`, 'a[U+200B × 999]b'],
  ['many different ones', `a${'\u200b\u200c'.repeat(500)}b`, 'a[U+200B… × 1000]b'],
  ['blank lines that push text out of sight', `Hi${'\n \t'.repeat(300)}\nPay me`, 'Hi\n[↵ × 300]\nPay me'],
  ['blanks that do', `Hi${'\u00a0'.repeat(300)}Pay me`, 'Hi [␣ × 300] Pay me'],
])('shows what a text could hide: %s', (_, text, shown) => {
  expect(showHidden(text)).toBe(shown);
});

it.each([
  ['0x', ''],
  ['0x5468616e6b730a21', 'Thanks\n!'],
  ['0xa9059cbb00000000', '0xa9059cbb00000000'],
  ['0x095ea7b348656c6c6f', '0x095ea7b348656c6c6f'], // approve(address,uint256), with its selector as "\t^§³"
] as const)('shows a transaction\'s data %s as "%s"', (data, text) => {
  expect(characterPerByte(data)).toBe(text);
});

it.each([
  ['a short text', 'Hi\nthere', ['Hi\nthere']],
  ['lines', `${'a'.repeat(600)}\n${'b '.repeat(300)}\n`, [`${'a'.repeat(600)}\n`, `${'b '.repeat(300)}\n`]],
  ['words', `${'a'.repeat(600)} ${'b'.repeat(600)}`, [`${'a'.repeat(600)} `, 'b'.repeat(600)]],
  ['an endless word', `a${'e\u0301'.repeat(600)}`, [`a${'e\u0301'.repeat(499)}`, 'e\u0301'.repeat(101)]],
  ['nothing but accents', '\u0301'.repeat(1001), ['\u0301', '\u0301'.repeat(1000)]],
  ['nothing', '', []],
])('cuts a text for the browser, and leaves nothing out: %s', (_, text, pieces) => {
  expect(piecesOf(text)).toEqual(pieces);
});
