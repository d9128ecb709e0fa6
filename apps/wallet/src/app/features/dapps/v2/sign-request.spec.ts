import { expect, it } from 'vitest';
import { address, otherAddress } from '../../../../../test/wallets';
import { readSignRequest } from './sign-request';

const typedData = { primaryType: 'Mail', message: { text: 'Hi' } };

it.each([
  ['personal_sign', ['0x6869', address], { message: '0x6869', signer: address }],
  ['personal_sign', [address, 'hi'], { message: 'hi', signer: address }],
  ['eth_sign', [address, '0x6869'], { message: '0x6869', signer: address }],
  ['personal_sign', [otherAddress, address], { message: otherAddress, signer: address }],
  ['eth_sign', [address, otherAddress], { message: otherAddress, signer: address }],
  ['personal_sign', ['hi'], { message: 'hi', signer: undefined }],
  ['eth_signTypedData_v4', [address, typedData], { message: JSON.stringify(typedData), signer: address }],
  ['eth_signTypedData', [address, '{ "a": 1 }'], { message: '{ "a": 1 }', signer: address }],
])('reads what %s of %j asks for', (method, params, request) => {
  expect(readSignRequest({ method, params })).toEqual(request);
});

it.each([[[address]], [[]], [undefined], ['0x6869'], [[{ text: 'hi' }, address]]])(
  'refuses the parameters %j, which have no message',
  (params) => {
    expect(() => readSignRequest({ method: 'personal_sign', params })).toThrow('no message');
  },
);
