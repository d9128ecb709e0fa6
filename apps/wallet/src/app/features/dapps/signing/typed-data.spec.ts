import { recoverTypedDataAddress } from 'viem';
import { generatePrivateKey, privateKeyToAccount } from 'viem/accounts';
import { expect, it } from 'vitest';
import { readTypedData } from './typed-data';

const account = privateKeyToAccount(generatePrivateKey());
const domain = { name: 'Shop', version: '1', chainId: 137, verifyingContract: account.address };
const types = {
  Order: [
    { name: 'buyer', type: 'Person' },
    { name: 'lots', type: 'Lot[]' },
  ],
  Person: [{ name: 'name', type: 'string' }],
  Lot: [{ name: 'price', type: 'uint256' }],
};
const EIP712Domain = [
  { name: 'name', type: 'string' },
  { name: 'version', type: 'string' },
  { name: 'chainId', type: 'uint256' },
  { name: 'verifyingContract', type: 'address' },
];
const message = { buyer: { name: 'Ada' }, lots: [{ price: 5 }, { price: '115792089237316195423570985008687907853' }] };
const data = { domain, types, message, primaryType: 'Order' };

it.each([
  ['whole', data],
  ['with the type of its domain', { ...data, types: { EIP712Domain, ...types } }],
  ['without its primary type', { ...data, primaryType: undefined }],
  ['with its chain id as text', { ...data, domain: { ...domain, chainId: '0x89' } }],
])('typed data is signed alike when it comes %s', async (_, given) => {
  const signature = await account.signTypedData(readTypedData(given, 137));
  expect(
    await recoverTypedDataAddress({ domain, types, message: message as never, primaryType: 'Order', signature }),
  ).toBe(account.address);
});

it.each([
  ['for another chain', { ...data, domain: { ...domain, chainId: 1 } }, 'for chain 1, not for 137'],
  ['with a number that JSON has rounded', { ...data, message: { lots: [{ price: 2 ** 53 }] } }, 'rounded'],
  ['without types', { ...data, types: undefined }, 'no typed data'],
  [
    'that would pass for other data',
    { ...data, types: { ...types, Lot: [{ name: 'price,Person buyer)Person(string name', type: 'uint256' }] } },
    'no typed data',
  ],
  ['whose type is a sentence', { types: { 'Enter your 12 words': [] }, message }, 'no typed data'],
  ['of a type that is a sentence', { ...data, primaryType: 'Enter your 12 words' }, 'no typed data'],
  ['in the old form', [{ name: 'Message', type: 'string', value: 'Hi' }], 'no typed data'],
  ['of no certain type', { ...data, primaryType: undefined, types: { ...types, Other: [] } }, 'which of its types'],
])('typed data %s is refused', (_, given, reason) => {
  expect(() => readTypedData(given, 137)).toThrow(reason);
});

it('a text that comes as a list of bytes is not signed, as it reads otherwise than it was shown', async () => {
  const types = { Note: [{ name: 'text', type: 'string' }] };
  const note = readTypedData({ types, message: { text: [72, 105] } });
  await expect(account.signTypedData(note)).rejects.toThrow();
});
