import { stringToHex } from 'viem';
import { expect, it } from 'vitest';
import { openedContent } from './opened-content';

const time = '"timestamp":"2030-01-01T00:00:00.000Z"';
const [product, message] = ['WalletConnect.signMessage.opensProduct', 'WalletConnect.signMessage.opensMessage'];

it.each([
  ['a certificate', `{"certificateId":42,${time}}`, [product]],
  ['a message', `{"messageId":"7",${time}}`, [message]],
  ['both', `{${time},"messageId":7,"certificateId":42}`, [product, message]],
  ['its bytes', stringToHex(`{"certificateId":42,${time}}`), [product]],
  ['no time, blanks and other members', '\n{ "a": "Hello",\t"certificateId" : "42" }\n', [product]],
  ['an escaped letter', String.raw`{"certificateI\u0064":42}`, [product]],
  ['a member that comes twice', '{"certificateId":42,"certificateId":null}', [product]],
  ['a text that mentions one', `Certificate {"certificateId":42,${time}}`, []],
  ['a text in a text', JSON.stringify(`{"certificateId":42,${time}}`), []],
  ['a certificate in a list', `[{"certificateId":42,${time}}]`, []],
  ['no object', 'null', []],
])('knows what a signature opens at the servers of the brands: %s', (_, text, opened) => {
  expect(openedContent(text)).toEqual(opened);
});
