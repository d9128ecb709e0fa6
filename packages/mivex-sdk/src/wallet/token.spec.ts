import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { JWTDecoder, JWTGeneric, signerDecoder, type Authorization } from './token.ts';

const now = Date.UTC(2030, 0, 1);
const wallet = signerDecoder(`0x${'1'.repeat(64)}`);
const stranger = signerDecoder(`0x${'2'.repeat(64)}`);
const payload: Authorization = { iss: wallet.address, exp: now + 1000, sub: stranger.address, iat: now };

const sign = (changes: Partial<Authorization> = {}, { signer, decoder } = wallet): Promise<string> =>
  new JWTGeneric(signer, decoder).setPayload({ ...payload, ...changes }).sign();

describe('An authorization token', () => {
  beforeEach(() => void vi.useFakeTimers({ now }));
  afterEach(() => void vi.useRealTimers());

  it('is read by peers that know only its format', async () => {
    const [header, body, signature] = (await sign()).split('.');

    expect(atob(header!)).toBe('{"typ":"JWT","alg":"ETH"}');
    expect(atob(body!)).toBe(JSON.stringify(payload));
    expect(wallet.decoder(`${header}.${body}`, signature!)).toBe(wallet.address);
  });

  it.each<[string, Partial<Authorization>, boolean]>([
    ['that expires this very millisecond', { exp: now }, true],
    ['that expired a millisecond ago', { exp: now - 1 }, false],
    ['that never expires', { exp: 0 }, true],
    ['for later', { nbf: now + 1 }, false],
    ['from the future', { iat: now + 1 }, false],
  ])('%s is valid or not', async (_which, changes, isValid) => {
    expect(JWTDecoder(await sign(changes)).verify(wallet.address.toUpperCase())).toBe(isValid);
  });

  it('is not valid when another wallet signed it, or when its content was changed', async () => {
    expect(JWTDecoder(await sign({}, stranger)).verify(wallet.address)).toBe(false);

    const [header, , signature] = (await sign()).split('.');
    const forged = JWTGeneric.base64Stringified({ ...payload, exp: now * 2 });
    expect(JWTDecoder(`${header}.${forged}.${signature}`).verify(wallet.address)).toBe(false);
  });

  it('is an error without a signature, even when it has expired', async () => {
    const [header, body] = (await sign({ exp: 1 })).split('.');
    expect(() => JWTDecoder(`${header}.${body}`).verify(wallet.address)).toThrow();
  });
});
