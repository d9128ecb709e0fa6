import { afterAll, beforeAll, expect, test } from 'vitest';
import { accountOf } from '../chain/accounts.ts';
import { startSandbox, type Sandbox } from '../index.ts';

let sandbox: Sandbox;
beforeAll(async () => void (sandbox = await startSandbox()));
afterAll(() => sandbox.stop());

const get = (path: string): Promise<unknown> => sandbox.httpFetch(`/sandbox/indexing/${path}`);

test('the indexing API lists what an address holds on the networks of one chain type, with its issuer', async () => {
  const { address: owner, privateKey } = accountOf('collector');
  const brand = await sandbox.brand('testnet');
  const [kept, givenAway] = [await brand.mint({ owner }), await brand.mint({ owner })];
  const chain = await sandbox.chain('testnet');
  await chain.send(privateKey, 'smartAsset', 'transferFrom', [owner, accountOf('friend').address, givenAway.id]);
  const messageId = await brand.send(kept);
  const issuer = brand.account.address.toLowerCase();
  const listed = { tokenId: String(kept.id), network: 'testnet' };

  expect(await get(`multichain/testnet/nft/${owner}/list`)).toMatchObject([{ ...listed, issuer }]);
  expect(await get(`multichain/mainnet/nft/${owner}/list`)).toEqual([]);
  expect(await get(`multichain/testnet/dmessage/${owner}/list`)).toEqual([{ ...listed, messageId: String(messageId) }]);
  expect(await get(`identity/${issuer}`)).toMatchObject({ testnet: { name: 'Halden & Roe' } });
  await expect(get(`identity/testnet/${owner}`)).rejects.toThrow('404');
});

test('createdAfter tells apart two transfers that are less than a second apart', async () => {
  const owner = accountOf('quick collector').address;
  const brand = await sandbox.brand('testnet');
  await brand.mint({ owner });
  const between = new Date().toISOString();
  const later = await brand.mint({ owner });

  const query = `returnValues._to=${owner}&createdAfter=${between}`;
  expect(await get(`multichain/testnet/contract/smartAssetContract/Transfer?${query}`)).toMatchObject([
    { network: 'testnet', returnValues: { _tokenId: String(later.id) } },
  ]);
});

test('the issuer makes a deferred transfer only for the right passphrase, and only once', async () => {
  const { id: tokenId, passphrase } = await sandbox.sample('testnet', 'deferred');
  const { address } = accountOf('claimer');
  const claim = async (body: object): Promise<unknown> => {
    const url = `${(await sandbox.brand('testnet')).deferredClaim.value}/deferred/transfer`;
    return (
      await fetch(url, { method: 'POST', body: JSON.stringify({ tokenId, passphrase, address, ...body }) })
    ).json();
  };

  expect(await claim({ passphrase: 'wrong' })).toEqual({ code: 'nmp.back.deferredTransfer.wrongPassphrase' });
  expect(await claim({})).toEqual({});
  expect(await (await sandbox.chain('testnet')).read('smartAsset', 'ownerOf', [tokenId])).toBe(address);
  expect(await claim({})).toEqual({ code: 'nmp.back.deferredTransfer.pending' });
  expect(await claim({ address: accountOf('thief').address })).toEqual({
    code: 'nmp.back.deferredTransfer.alreadyClaimed',
  });
});
