import { expect, it } from 'vitest';
import { isForContract, typedDataRows } from './typed-data-rows';

const types = {
  Person: [
    { name: 'name', type: 'string' },
    { name: 'wallets', type: 'address[]' },
  ],
  Mail: [
    { name: 'to', type: 'Person[]' },
    { name: 'amount', type: 'uint256' },
  ],
};
const message = { to: [{ name: 'Bob\u202e', wallets: ['0xb1', '0xb2'] }], amount: '0xff' };

const domain = { name: 'Post', chainId: 137 };
const mail = { types, primaryType: 'Mail', domain, message };
const domainLines = ['domain', '  name: Post', '  chainId: 137'];
const mailLines = [
  'Mail',
  '  to 1',
  '    name: Bob[U+202E]',
  '    wallets 1: 0xb1',
  '    wallets 2: 0xb2',
  '  amount: 255',
];
const decoy = { youGet: 'a free watch' };

it.each([
  ['all of it', mail, [...domainLines, ...mailLines]],
  [
    'no members that the types lack',
    { ...mail, domain: { ...domain, ...decoy }, message: { ...message, ...decoy } },
    [...domainLines, ...mailLines],
  ],
  [
    'no members that the type of the domain lacks',
    { ...mail, types: { ...types, EIP712Domain: [{ name: 'chainId', type: 'uint256' }] } },
    ['domain', '  chainId: 137', ...mailLines],
  ],
  ['no message when only the domain is signed', { ...mail, primaryType: 'EIP712Domain' }, domainLines],
])('shows what is signed of typed data: %s', (_, data, lines) => {
  const rows = typedDataRows(JSON.stringify(data))!;
  expect(rows.map(({ depth, name, value }) => '  '.repeat(depth) + name + (value ? `: ${value}` : ''))).toEqual(lines);
});

const verifyingContract = `0x${'c0'.repeat(20)}`;
const naming = { ...types, Mail: [...types.Mail, { name: 'verifyingContract', type: 'address' }] };

it.each([
  ['a permit', true, { domain: { ...domain, verifyingContract } }],
  ['a vote', false, {}],
  ['a sign-in without a domain', false, { domain: {} }],
  ['a message that names one itself', false, { types: naming, message: { ...message, verifyingContract } }],
  [
    'a contract that the type of the domain lacks',
    false,
    { types: { ...types, EIP712Domain: [{ name: 'name', type: 'string' }] }, domain: { ...domain, verifyingContract } },
  ],
])('tells whether a contract can use the signature: %s', (_, isForOne, changes) => {
  expect(isForContract(typedDataRows(JSON.stringify({ ...mail, ...changes }))!)).toBe(isForOne);
});

it.each([
  ['text', 'Hello'],
  ['other data', '{}'],
  ['a message that lacks a list', JSON.stringify({ ...mail, message: { to: null } })],
  [
    'more than a phone can show',
    JSON.stringify({ ...mail, message: { to: Array(5000).fill(message.to[0]), amount: 1 } }),
  ],
  [
    'types that make a billion rows of a short text',
    JSON.stringify({
      types: { A: Array(1000).fill({ name: 'b', type: 'B' }), B: Array(1000).fill({ name: 'c', type: 'C' }), C: [] },
      primaryType: 'A',
      message: { b: { c: {} } },
    }),
  ],
  [
    'a long value that stands in each of many rows',
    JSON.stringify({ types: { A: Array(4000).fill({ name: 'a', type: 'string' }) }, message: { a: 'a'.repeat(1e5) } }),
  ],
  ['a long name', JSON.stringify({ types: { ['a'.repeat(2000)]: [] }, message: {} })],
])('can not show %s', (_, json) => expect(typedDataRows(json)).toBeUndefined());
