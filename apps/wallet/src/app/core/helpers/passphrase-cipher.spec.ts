import { expect, it } from 'vitest';
import { decryptWithPassphrase, encryptWithPassphrase } from './passphrase-cipher';

// Written by: printf 'Zoé’s passphrase' | openssl enc -aes-256-cbc -md md5 -a -A -k '0x5b'
const writtenByOpenSsl = 'U2FsdGVkX19JgWoS89Th7/4yA8CpNwqsmJTj0y7zFyzOAxqaApuJ7/2XlmdFBHrh';

it('reads what OpenSSL writes, and what it writes itself', () => {
  expect(decryptWithPassphrase(writtenByOpenSsl, '0x5b')).toBe('Zoé’s passphrase');

  const [one, other] = [encryptWithPassphrase('Zoé', 'key'), encryptWithPassphrase('Zoé', 'key')];
  expect(one).not.toBe(other);
  expect([one, other].map((text) => decryptWithPassphrase(text, 'key'))).toEqual(['Zoé', 'Zoé']);
});

it.each(['', 'no base64!', btoa('Salted__'), btoa('anything else of some length')])('refuses %j', (text) => {
  expect(() => decryptWithPassphrase(text, 'key')).toThrow();
});

it('refuses another passphrase', () => {
  expect(() => decryptWithPassphrase(writtenByOpenSsl, 'another')).toThrow();
});
