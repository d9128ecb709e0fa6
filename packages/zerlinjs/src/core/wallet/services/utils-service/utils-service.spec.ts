import { secp256k1 } from '@noble/curves/secp256k1';
import { keccak_256 } from '@noble/hashes/sha3.js';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { addressFile } from '../../../../../test/address-file.ts';
import type { NETWORK } from '../../../../models/network.ts';
import { WrongChainError } from '../../../../models/wrong-chain-error.ts';
import { Zerlin } from '../../../zerlin/zerlin.ts';

const httpFetch = vi.fn<(url: string) => Promise<unknown>>();
const builder = await new Zerlin().init('testnet', { protocolConfiguration: addressFile, httpFetch });
const wallet = builder.fromMnemonic('test test test test test test test test test test test junk');
const { utils } = wallet;
const host = wallet.configuration.deepLink;

const hex = (bytes: Uint8Array): string => Buffer.from(bytes).toString('hex');

/** A message's signature and hash, computed independently of the SDK. */
function signed(message: Uint8Array, privateKey: string) {
  const prefix = Buffer.from(`\x19Ethereum Signed Message:\n${message.length}`);
  const hash = keccak_256(Buffer.concat([prefix, message]));
  const signature = secp256k1.sign(hash, privateKey.slice(2));
  return {
    signature: `0x${signature.toCompactHex()}${(27 + signature.recovery).toString(16)}`,
    messageHash: `0x${hex(hash)}`,
  };
}

afterEach(() => {
  vi.useRealTimers();
  httpFetch.mockReset();
});

describe('A certificate link', () => {
  it.each([
    [undefined, undefined, `https://${host}/42,p`],
    [undefined, 'proof', `https://${host}/proof/42,p`],
    ['http://brand.example/shop/', '', 'http://brand.example/shop/42,p'],
    ['brand.example', 'proof', 'https://brand.example/proof/42,p'],
  ])('on host %s with word %s is %s', (customDeepLink, suffix, link) => {
    expect(utils.createLink(42, 'p', customDeepLink, suffix)).toEqual({ certificateId: 42, passphrase: 'p', link });
  });

  it.each([
    ['https://H/123,p', 'requestOwnership', 123, 'p'],
    ['https://H/proof/123,p', 'proof', 123, 'p'],
    ['https://H:4200/123,p', 'requestOwnership', 123, 'p'],
    ['//user:secret@H/123,p', 'requestOwnership', 123, 'p'],
    ['https://H/a/b/123,p', 'a', 123, 'p'],
    ['https://H/123,p/', '123,p', NaN, undefined],
    ['https://H', 'requestOwnership', NaN, undefined],
    ['https://H/123', 'requestOwnership', 123, undefined],
    ['https://H/12ab,p,q', 'requestOwnership', 12, 'p'],
    ['https://H/abc,', 'requestOwnership', NaN, ''],
    ['https://H/123,p?x=/1#/y', 'requestOwnership', 123, 'p'],
  ])('%s reads as %s of %s with %s', (link, method, certificateId, passphrase) => {
    for (const known of [host, ...wallet.configuration.alternativeDeeplink]) {
      expect(utils.readLink(link.replace('H', known))).toEqual({ method, certificateId, passphrase });
    }
  });

  it.each<[string, NETWORK | undefined]>([
    ['https://mumbai.localhost/1,p', 'mumbai'],
    ['https://link.localhost/1,p', 'mainnet'],
    ['https://elsewhere.example/1,p', undefined],
    [`https://${host.toUpperCase()}/1,p`, undefined],
    [`${host}/1,p`, undefined],
  ])('%s belongs to another network: %s', (link, chain) => {
    expect(() => utils.readLink(link)).toThrow(new WrongChainError(chain));
    expect(utils.readLink(link, false)).toMatchObject({ certificateId: 1 });
  });

  it('leads to the wallet’s own network even when its host was taken from another', async () => {
    const custom = { protocolConfiguration: addressFile, deepLink: 'mumbai.localhost:4200' };
    const { utils } = (await new Zerlin().init('polygon', custom)).readOnlyWallet();

    expect(utils.findChainFromHostname('mumbai.localhost')).toBe('polygon');
    expect(utils.findChainFromHostname('testnet.localhost')).toBe('testnet');
  });
});

describe('A signed proof', () => {
  const { privateKey } = builder.fromPassPhrase('abc123xyz789');
  const nextOwner = `0x${'aB'.repeat(20)}`.toLowerCase();

  it('lets a certificate go to its next owner: the signature covers 32 bytes', async () => {
    const claim = Buffer.from(`${'2a'.padStart(64, '0')}${nextOwner.slice(2).padStart(64, '0')}`, 'hex');
    const digest = keccak_256(claim);

    const proof = await utils.signProofForRequestToken('42', nextOwner, privateKey!);

    expect(proof).toEqual({ message: `0x${hex(digest)}`, ...signed(digest, privateKey!) });
    await expect(utils.signProofForRequestToken(42, '0x12', privateKey!)).rejects.toThrow();
  });

  it('for an issuer’s server signs the exact text that the server expects', async () => {
    vi.useFakeTimers({ now: Date.UTC(2021, 2, 4, 5, 6, 7, 89) });
    const message = '{"certificateId":"42","timestamp":"2021-03-04T05:06:07.089Z"}';

    expect(await utils.signProofForRpc('42', privateKey)).toEqual({
      message,
      ...signed(Buffer.from(message), privateKey!),
    });
    const own = await utils.signProofForRpc(42);
    expect(own.message).toBe(message.replace('"42"', '42'));
    expect(utils.recover(own.message, own.signature)).toBe(wallet.address);
  });

  it('throws on recovery when the signature is malformed', () => {
    expect(() => utils.recover('text', '')).toThrow();
    expect(() => utils.recover('text', `0x${'00'.repeat(65)}`)).toThrow();
  });
});

describe('The imprint of a fetched document', () => {
  const schema = { type: 'object', properties: { name: { type: 'string' }, tags: { type: 'array' } } };

  it('has its prefix, and the document loses its empty lists', async () => {
    httpFetch.mockResolvedValue({ type: 'object', properties: { name: { type: 'string' } } });
    const document = { $schema: 'https://schemas.example/a.json', name: 'abc', tags: [], more: { tags: [] } };

    expect(await utils.calculateImprint(document)).toBe(
      '0x8b40d3cc631ab5b4eef3fa4de63f02aef1c1d8eed18b68ab9575ea039cbfd4ce',
    );
    expect(document).toEqual({ $schema: 'https://schemas.example/a.json', name: 'abc', more: { tags: [] } });
  });

  it('asks for each schema once', async () => {
    const document = { $schema: 'https://schemas.example/b.json', name: 'abc' };
    httpFetch.mockResolvedValue(schema);

    await Promise.all([utils.calculateImprint(document), utils.calculateImprint(document)]);
    await utils.calculateImprint(document);
    expect(httpFetch).toHaveBeenCalledOnce();
  });

  it.each<[string, () => Promise<unknown>]>([
    ['an outage', () => Promise.reject(new Error('offline'))],
    ['an error page', async () => '<html>'],
    ['an error in JSON', async () => ({ message: 'Too many requests' })],
    ['null', async () => null],
    ['a schema without members', async () => ({ type: 'object', properties: {} })],
    ['a list', async () => [schema]],
  ])('asks for the schema again after %s', async (kind, reply) => {
    const document = { $schema: `https://schemas.example/${kind}.json`, name: 'abc' };
    httpFetch.mockImplementationOnce(reply).mockResolvedValue(schema);

    await expect(utils.calculateImprint(document)).rejects.toThrow();
    expect(await utils.calculateImprint(document)).toMatch(/^0x/);
  });
});

it('A passphrase is made of 12 letters and digits, all of which occur', () => {
  const drawn = Array.from({ length: 200 }, () => utils.createPassphrase());

  expect(drawn.every((passphrase) => /^[a-z0-9]{12}$/.test(passphrase))).toBe(true);
  expect(new Set(drawn.join('')).size).toBe(36);
});
