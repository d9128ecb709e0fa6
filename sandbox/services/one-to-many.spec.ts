import { Zerlin } from '@zerlin/zerlinjs';
import { expect, onTestFinished, test } from 'vitest';
import { startSandbox } from '../index.ts';

test('a shared link gives each wallet a certificate of its own, and transfers it on request', async () => {
  const sandbox = await startSandbox();
  onTestFinished(() => sandbox.stop());
  const { link } = await sandbox.sample('testnet', 'shared');
  const endpoint = sandbox.services.oneToMany.endpoint('testnet');
  const transfer = endpoint.replace('/read', '/transfer');
  const { httpFetch } = sandbox;
  const newWallet = async () => (await new Zerlin().init('testnet', { httpFetch })).fromRandomMnemonic();
  const [first, second] = [await newWallet(), await newWallet()];
  const ask = async (wallet: typeof first, url: string) =>
    httpFetch(await wallet.methods.createActionZerlinAccessTokenLink(url, null));
  const ownerOf = async (id: number) => (await sandbox.chain('testnet')).read('smartAsset', 'ownerOf', [id]);

  const { certificateId: id } = (await ask(first, endpoint)) as { certificateId: number };
  expect(await ask(first, endpoint)).toMatchObject({ certificateId: id, inQueueForTransfer: false });
  expect(await ask(second, endpoint)).not.toMatchObject({ certificateId: id });
  expect(await ask(first, `${endpoint}&format=link`)).toMatch(new RegExp(`/${id},[a-z0-9]+$`));
  expect(link).not.toContain(`/${id},`);

  sandbox.transfers.hold();
  expect(await ask(first, transfer)).toMatchObject({ inQueueForTransfer: true, isRequestable: false });
  expect(await ownerOf(id)).not.toBe(first.address);
  await sandbox.transfers.release();
  expect(await ownerOf(id)).toBe(first.address);
  expect(await ask(first, endpoint)).toMatchObject({ inQueueForTransfer: true, isRequestable: true });

  await expect(httpFetch(endpoint)).rejects.toThrow('401');
  await expect(ask(first, endpoint.replace('testnet', 'nowhere'))).rejects.toThrow('400');
});
