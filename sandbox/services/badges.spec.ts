/*
 * Takes one badge claim through a running sandbox over HTTP, from reading the link's secret to
 * finding the badge by address, event and token id.
 */
import { expect, onTestFinished, test } from 'vitest';
import { accountOf } from '../chain/accounts.ts';
import { startSandbox } from '../index.ts';

test('a badge link is claimed once, with its secret, and its holder has the badge once the queue has handed it over', async () => {
  const sandbox = await startSandbox();
  onTestFinished(() => sandbox.stop());
  const { address } = accountOf('visitor');
  const { hash: qr_hash, tokenId } = sandbox.services.badges.claimLink({ id: 5 });
  const get = (path: string) => sandbox.httpFetch(`/sandbox/badges/${path}`);
  const claim = (secret: string) =>
    sandbox.httpFetch('/sandbox/badges/actions/claim-qr', { method: 'POST', data: { qr_hash, secret, address } });
  const { secret } = (await get(`actions/claim-qr?qr_hash=${qr_hash}`)) as { secret: string };

  await expect(claim('guessed')).rejects.toThrow('400');
  expect(await get(`actions/scan/${address}`)).toEqual([]);
  const { queue_uid } = (await claim(secret)) as { queue_uid: string };
  // Accepting a claim sets the badge's owner at once, so a repeat is refused even while the first
  // is still queued.
  await expect(claim(secret)).rejects.toThrow('400');

  expect(await get(`queue-message/${queue_uid}`)).toEqual({ status: 'IN_PROCESS' });
  expect(await get(`actions/scan/${address}`)).toEqual([]);
  // The service compares the clock with `queuedAt + queueTime` at each request, so zero also ends
  // the wait of the claim already queued, without sleeping through the usual 2000 ms.
  sandbox.services.badges.queueTime = 0;

  const badge = { tokenId, owner: address, event: { id: 5 } };
  expect(await get(`queue-message/${queue_uid}`)).toEqual({ status: 'FINISH' });
  expect(await get(`actions/scan/${address}`)).toMatchObject([badge]);
  expect(await get(`actions/scan/${address}/5`)).toMatchObject(badge);
  expect(await get(`token/${tokenId}`)).toMatchObject(badge);
});
