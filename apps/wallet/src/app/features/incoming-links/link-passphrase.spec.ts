import { expect, it } from 'vitest';
import { environment } from '../../../environments/environment';
import { encryptWithPassphrase } from '../../core/helpers/passphrase-cipher';
import { decryptLink } from './link-passphrase';

const encrypted = `enc:${encryptWithPassphrase('open sesame', environment.passphraseSecret)}`;

it.each([
  [`https://norelle.example/12,${encrypted}`, 'https://norelle.example/12,open sesame'],
  [`https://norelle.example/12,${encrypted}?s=`, 'https://norelle.example/12,open sesame?s='],
  [`https://norelle.example/12,${encrypted}?s=1,2#top`, 'https://norelle.example/12,open sesame?s=1,2#top'],
  [`https://norelle.example/12,${encrypted}。请查看`, 'https://norelle.example/12,open sesame'],
  [`https://norelle.example/12,${encrypted}%E3%80%82%E8%AF%B7?s=`, 'https://norelle.example/12,open sesame?s='],
  [encrypted, 'open sesame'],
  [`https://norelle.example/12,${encrypted},more`, `https://norelle.example/12,${encrypted},more`],
  ['https://norelle.example/12,abc', 'https://norelle.example/12,abc'],
])('reads %s', (link, readable) => {
  expect(decryptLink(link)).toBe(readable);
});
