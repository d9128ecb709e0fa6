import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { addressFile } from '../../../../../test/address-file.ts';
import { Zerlin } from '../../../zerlin/zerlin.ts';

const now = Date.UTC(2021, 2, 4);
const builder = await new Zerlin().init('testnet', { protocolConfiguration: addressFile });
const owner = builder.fromMnemonic('test test test test test test test test test test test junk');
const stranger = builder.readOnlyWallet();
const { accessTokenCreator, jwt } = owner['services'];
const { accessTokenValidator, authentification } = stranger['services'];

const base64 = (text: string): string => Buffer.from(text).toString('base64');

beforeEach(() => void vi.useFakeTimers({ now }));
afterEach(() => void vi.useRealTimers());

describe('An access token', () => {
  it('is written to the letter as its readers expect it', async () => {
    const token = await accessTokenCreator.createCertificateZerlinAccessToken(42);

    const header = base64('{"typ":"JWT","alg":"ETH"}');
    const payload = base64(
      `{"iss":"${owner.address}","scope":"all","exp":${now + 300000},"iat":${now},"chain":"testnet","sub":"certificate","subId":42}`,
    );
    const { signature } = await owner.walletservice.sign(`${header}.${payload}`);
    expect(token).toBe(`${header}.${payload}.${signature}`);
    expect(signature).toMatch(/^0x[0-9a-f]{130}$/);
  });

  it('keeps its certificate as it was given, and travels in a link', async () => {
    const link = await accessTokenCreator.createActionZerlinAccessTokenLink(
      'https://shop.example/a?x=a%20b&zerlinAccessToken=old#top',
      null,
    );

    expect(link).toMatch(/^https:\/\/shop\.example\/a\?x=a%20b&zerlinAccessToken=[\w%.]+#top$/);
    const token = new URL(link).searchParams.get('zerlinAccessToken')!;
    expect(accessTokenValidator.decodeZerlinAccessToken(token).payload.subId).toBeNull();
  });

  it('is good for five minutes', async () => {
    const token = await accessTokenCreator.createWalletAccessToken();

    vi.setSystemTime(now + 300_000);
    expect(await accessTokenValidator.isZerlinAccessTokenValid(token)).toBe(true);
    expect((await accessTokenValidator.getZerlinAccessTokenJWT(token)).payload.iss).toBe(owner.address);

    vi.setSystemTime(now + 300_001);
    expect(await accessTokenValidator.isZerlinAccessTokenValid(token)).toBe(false);
    await expect(accessTokenValidator.getZerlinAccessTokenJWT(token)).rejects.toThrow('zerlin access token not vald');
    expect(authentification.isZerlinAccessToken(token)).toBe(true);
  });

  it('stays valid in URL-safe base64, but not with another payload or signer', async () => {
    const token = await jwt.sign({ sub: 'wallet', note: 'ÿÿÿ>>>???' });
    const [header, payload, signature] = token.split('.');

    const urlSafe = token.replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '');
    expect(urlSafe).not.toBe(token);
    expect(jwt.isValidJWT(urlSafe, owner.address.toLowerCase())).toBe(true);

    const changed = base64(Buffer.from(payload!, 'base64').toString().replace('"all"', '"few"'));
    expect(jwt.isValidJWT(`${header}.${changed}.${signature}`, owner.address)).toBe(false);
    expect(jwt.isValidJWT(token, stranger.address)).toBe(false);
    expect(jwt.isValidJWT(await jwt.sign({ sub: 'wallet', nbf: now + 1 }), owner.address)).toBe(false);
  });

  it('is no login when it authorizes another key, as the rooms need it', async () => {
    for (const sub of [stranger.address, stranger.address.toLowerCase()]) {
      const token = await jwt.sign({ sub: sub as 'wallet', exp: now + 7 * 24 * 3_600_000 });

      expect(jwt.isValidJWT(token, owner.address)).toBe(true);
      expect(await accessTokenValidator.isZerlinAccessTokenValid(token)).toBe(false);
      await expect(accessTokenValidator.getZerlinAccessTokenJWT(token)).rejects.toThrow('zerlin access token not vald');
    }
  });

  it.each(['1/../42', '42?', null, undefined])('is invalid when its certificate id is %j', async (subId) => {
    const token = await jwt.sign({ sub: 'certificate', subId });

    expect(await accessTokenValidator.isCertificateZerlinAccessTokenValid(token)).toBe(false);
  });
});

describe('The credential for reading content', () => {
  it('is the token, or a proof by the passphrase’s key or the wallet’s own', async () => {
    const { authentification, utils } = owner['services'];
    const token = await accessTokenCreator.createWalletAccessToken();
    const signer = async (passphrase?: string) => {
      const proof = await authentification.generateAuthentificationHeader(42, passphrase);
      return 'message' in proof && utils.recover(proof.message, proof.signature);
    };

    expect(await authentification.generateAuthentificationHeader(42, token)).toEqual({ bearer: token, jwt: token });
    expect(await signer('abc123xyz789')).toBe(builder.fromPassPhrase('abc123xyz789').address);
    expect(await signer()).toBe(owner.address);
  });

  it('is read out of a link or a token', async () => {
    const host = owner.configuration.deepLink;
    const token = await accessTokenCreator.createCertificateZerlinAccessToken(42);
    const unsigned = token.slice(0, token.lastIndexOf('.'));
    const read = authentification.extractParametersFromZerlinLink;

    expect(read(token)).toEqual({ certificateId: 42, authentification: token, type: 'zerlinAccessToken' });
    expect(read(unsigned)).toMatchObject({ certificateId: 42 });
    expect(authentification.isZerlinAccessToken(unsigned)).toBe(false);
    expect(read(`https://${host}/proof/42,p`)).toEqual(read(`https://${host}/42,p`));
    expect(read(`https://${host}/42,p`)).toEqual({ certificateId: 42, authentification: 'p', type: 'passphrase' });
    expect(() => read(`https://${host}/about`)).toThrow('This is not an zerlinLink');
    expect(() => read('https://mumbai.localhost/42,p')).toThrow('You are not in the right chain');
    expect(read('https://mumbai.localhost/42,p', false).certificateId).toBe(42);
  });
});
