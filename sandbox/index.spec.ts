/*
 * Tests the sandbox itself, through the same HTTP paths that a wallet would use. All tests share
 * one sandbox and one approved brand on the testnet, so certificates pile up on the chain from
 * test to test. Expected values therefore come from the ids and addresses of each mint, and are
 * compared with what the indexing API and the issuer answer.
 */
import { hashMessage, toHex, type Hex } from 'viem';
import { privateKeyToAccount } from 'viem/accounts';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { passphraseKey } from './brand/passphrase.ts';
import { startSandbox, type Brand, type Sandbox } from './index.ts';

let sandbox: Sandbox;
let brand: Brand;
/**
 * Padded to 32 bytes, the length of a private key. The key is the same in each run.
 */
const ownerKey = toHex('an owner', { size: 32 });
const owner = privateKeyToAccount(ownerKey);

beforeAll(async () => {
  sandbox = await startSandbox();
  brand = await sandbox.brand('testnet');
});
afterAll(() => sandbox.stop());

const get = (path: string, headers?: Record<string, string>): Promise<unknown> =>
  sandbox.httpFetch(`/sandbox/indexing${path}`, { headers });

describe('The indexing API', () => {
  it('says what the chain says', async () => {
    const { id } = await brand.mint({ owner: owner.address });
    const { addresses } = await sandbox.chain('testnet');

    expect(await get(`/nft/testnet/ownerOf/${id}`)).toBe(owner.address);
    // Nothing has been minted after this certificate yet, so the next id has no owner.
    await expect(get(`/nft/testnet/ownerOf/${id + 1}`)).rejects.toThrow('404');

    const query = `returnValues._tokenId=${id}&toBlock=latest&fromBlock=0`;
    // Minting for another owner leaves two transfers, oldest first: one to the brand, then one
    // from the brand to the owner.
    expect(await get(`/77/contract/${addresses.smartAsset}/Transfer?${query}`)).toMatchObject([
      { event: 'Transfer', returnValues: { _to: brand.account.address, _tokenId: String(id) } },
      { event: 'Transfer', returnValues: { _from: brand.account.address, _to: owner.address } },
    ]);
    // `Transferred` is not in the contract's ABI, so this must fail instead of giving an empty
    // list.
    await expect(get(`/77/contract/${addresses.smartAsset}/Transferred?${query}`)).rejects.toThrow('500');
  });

  it('lists the certificates of whoever signed the token', async () => {
    const { id } = await brand.mint({ owner: owner.address });
    // Builds a token of three parts joined by dots: header, claims, and the owner's signature over
    // the first two as a personal message. The owner signs whatever `iss` says, which lets a test
    // claim a false issuer.
    const tokenOf = async (exp: number, iss: string): Promise<string> => {
      const words = [
        { typ: 'JWT', alg: 'ETH' },
        { iss, exp, sub: 'wallet' },
      ]
        .map((part) => Buffer.from(JSON.stringify(part)).toString('base64'))
        .join('.');
      return `Bearer ${words}.${await owner.signMessage({ message: words })}`;
    };
    const list = async (exp: number, iss: string = owner.address): Promise<unknown> =>
      get('/nft/me/list?network=testnet', { authorization: await tokenOf(exp, iss) });

    // `exp` is in milliseconds here. The owner may also hold certificates from other tests, so the
    // list need only contain this one.
    expect(await list(Date.now() + 1000)).toContainEqual({ tokenId: String(id) });
    await expect(list(Date.now() - 1000)).rejects.toThrow('401');
    // Not expired, but the token names the brand while the owner signed it.
    await expect(list(Date.now() + 60_000, brand.account.address)).rejects.toThrow('401');
  });
});

describe('An issuer', () => {
  /** Reads `subject` with a proof signed by `key`. Pass `proven` to sign for a different subject. */
  const read = async (method: string, subject: object, key: Hex, proven = subject): Promise<unknown> => {
    const message = JSON.stringify({ ...proven, timestamp: new Date().toISOString() });
    const signature = await privateKeyToAccount(key).signMessage({ message });
    const hash = hashMessage(message);
    // The hash goes under `hash` for messages, and under `messageHash` for certificates and
    // updates.
    const authentification = { message, signature, ...('messageId' in subject ? { hash } : { messageHash: hash }) };
    return sandbox.httpFetch('/sandbox/issuer/testnet', {
      method: 'POST',
      data: { jsonrpc: '2.0', id: '1', method, params: { ...subject, authentification } },
    });
  };
  // A refusal is a JSON-RPC error inside a successful HTTP reply; with another status `httpFetch`
  // would throw.
  const refusal = { error: { message: expect.stringMatching(/no right to read/) } };

  it('tells the content to the owner and to holders of the passphrase, and to no stranger', async () => {
    const { id, passphrase } = await brand.mint();
    const key = passphraseKey(passphrase);
    const subject = { certificateId: id };
    const content = { result: { name: 'Meridian 36' } };

    expect(await read('certificate.read', subject, brand.account.privateKey)).toMatchObject(content);
    expect(await read('certificate.read', subject, key)).toMatchObject(content);
    expect(await read('certificate.read', subject, passphraseKey('someone else'))).toMatchObject(refusal);
    // The key is right but the proof was signed for the next id, so a proof for one certificate
    // must not open another.
    expect(await read('certificate.read', subject, key, { certificateId: id + 1 })).toMatchObject(refusal);
    // The passphrase gets past the check of rights, so the answer is about the missing update.
    expect(await read('update.read', subject, key)).toMatchObject({ error: { message: 'There is no such update' } });
  });

  it('tells a message to its receiver alone', async () => {
    const messageId = await brand.send(await brand.mint({ owner: owner.address }));

    expect(await read('message.read', { messageId }, ownerKey)).toMatchObject({
      result: expect.stringContaining('Welcome to the family'),
    });
    // Even the brand that sent the message may not read it back.
    expect(await read('message.read', { messageId }, brand.account.privateKey)).toMatchObject(refusal);
  });
});
