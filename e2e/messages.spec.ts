import type { Phone } from '@zerlin/sandbox/phone';
import { expect } from 'vitest';
import { journey } from './journey.ts';
import { seasonedOwner, see } from './wallet.ts';

/** Waits until the tab bar shows this number of unread messages. */
const seeUnread = ({ page }: Phone, count: number): Promise<void> =>
  page.getByRole('tab', { name: `${count} Notif`, exact: true }).waitFor();

journey('A brand’s message is announced, and counted on the tab and the passport', async ({ openWallet, sandbox }) => {
  const brand = await sandbox.brand('mainnet');
  const phone = await openWallet('android');
  const owner = await seasonedOwner(phone);
  const watch = await brand.mint({ owner });
  await see(phone, 'Halden & Roe');

  await brand.send(watch);
  await see(phone, 'You received a new message');
  await seeUnread(phone, 1);
  await brand.send(watch);
  await seeUnread(phone, 2);
  await phone.follow(`/tab/brand-list/product-detail/mainnet/${watch.id}`);
  await phone.page.getByRole('button', { name: 'Messages 2' }).waitFor();

  expect(phone.calls.filter(({ plugin }) => plugin === 'PushNotices')).toMatchObject([
    { method: 'start', options: { apiKey: 'sandbox-push-android' } },
    { method: 'setUser', options: { id: owner } },
  ]);
  expect(phone.errors).toEqual([]);
});

journey('The unread messages are those of the chosen chain type', async ({ openWallet, sandbox }) => {
  const phone = await openWallet('iphone');
  const owner = await seasonedOwner(phone);
  for (const [network, count] of [
    ['testnet', 1],
    ['mainnet', 2],
    ['norelle', 1],
  ] as const) {
    const brand = await sandbox.brand(network);
    await brand.sendAll(Array(count).fill(await brand.mint({ owner })));
  }

  await seeUnread(phone, 3);
  phone.memory.preferences.set('userChainType', '"testnet"');
  await phone.page.reload();
  await seeUnread(phone, 1);
});

journey('A message that could not be read comes with the next one', async ({ openWallet, sandbox }) => {
  const { issuer } = sandbox.services;
  const brand = await sandbox.brand('mainnet');
  const phone = await openWallet('android');
  const watch = await brand.mint({ owner: await seasonedOwner(phone) });
  issuer.fail('message.read', 500);
  await brand.send(watch);
  await see(phone, 'You received a new message');
  await expect.poll(() => issuer.asked('message.read').length).toBeGreaterThan(0);

  issuer.heal();
  await brand.send(watch);
  await seeUnread(phone, 2);
});
