import { hashMessage, toHex, type Hex } from 'viem';
import { privateKeyToAccount } from 'viem/accounts';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { imprint } from './brand/imprint.ts';
import { passphraseKey } from './brand/passphrase.ts';
import { startSandbox, type Brand, type Sandbox } from './index.ts';

let sandbox: Sandbox;
let brand: Brand;
const owner = privateKeyToAccount(toHex('an owner', { size: 32 }));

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
    await expect(get(`/nft/testnet/ownerOf/${id + 1}`)).rejects.toThrow('404');

    const query = `returnValues._tokenId=${id}&toBlock=latest&fromBlock=0`;
    expect(await get(`/77/contract/${addresses.smartAsset}/Transfer?${query}`)).toMatchObject([
      { event: 'Transfer', returnValues: { _to: brand.account.address, _tokenId: String(id) } },
      { event: 'Transfer', returnValues: { _from: brand.account.address, _to: owner.address } },
    ]);
  });

  it('lists the certificates of whoever signed the token', async () => {
    const { id } = await brand.mint({ owner: owner.address });
    const tokenOf = async (exp: number): Promise<string> => {
      const words = [
        { typ: 'JWT', alg: 'ETH' },
        { iss: owner.address, exp, sub: 'wallet' },
      ]
        .map((part) => Buffer.from(JSON.stringify(part)).toString('base64'))
        .join('.');
      return `Bearer ${words}.${await owner.signMessage({ message: words })}`;
    };
    const list = async (exp: number): Promise<unknown> =>
      get('/nft/me/list?network=testnet', { authorization: await tokenOf(exp) });

    expect(await list(Date.now() + 1000)).toContainEqual({ tokenId: String(id) });
    await expect(list(Date.now() - 1000)).rejects.toThrow('401');
  });
});

describe('An issuer', () => {
  it('tells the content to the owner and to holders of the passphrase, and to no stranger', async () => {
    const { id, passphrase } = await brand.mint();
    const read = async (method: string, key: Hex, certificateId = id): Promise<unknown> => {
      const reader = privateKeyToAccount(key);
      const message = JSON.stringify({ certificateId, timestamp: new Date().toISOString() });
      const authentification = {
        message,
        signature: await reader.signMessage({ message }),
        messageHash: hashMessage(message),
      };
      return sandbox.httpFetch('/sandbox/issuer/testnet', {
        method: 'POST',
        data: { jsonrpc: '2.0', id: '1', method, params: { certificateId: id, authentification } },
      });
    };
    const content = { result: { name: 'Meridian 36' } };

    expect(await read('certificate.read', brand.account.privateKey)).toMatchObject(content);
    expect(await read('certificate.read', passphraseKey(passphrase))).toMatchObject(content);
    expect(await read('update.read', passphraseKey(passphrase))).toMatchObject({ error: {} });
    expect(await read('certificate.read', passphraseKey('someone else'))).toMatchObject({ error: {} });
    expect(await read('certificate.read', passphraseKey(passphrase), id + 1)).toMatchObject({ error: {} });
  });
});

it('seals a document as the chain expects it', () => {
  const schema = { type: 'object', properties: { name: { type: 'string' } } };

  expect(imprint(schema, { name: 'abc', notInTheSchema: 1 })).toBe(
    '0x8b40d3cc631ab5b4eef3fa4de63f02aef1c1d8eed18b68ab9575ea039cbfd4ce',
  );
});
