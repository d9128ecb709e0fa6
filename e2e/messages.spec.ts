import { expect } from 'vitest';
import { journey } from './journey.ts';
import { seasonedOwner, see } from './wallet.ts';

journey(
  'A brand’s message is announced, and counted on the tab and on the passport',
  async ({ openWallet, sandbox }) => {
    const brand = await sandbox.brand('mainnet');
    const phone = await openWallet('android');
    const { page } = phone;
    const owner = await seasonedOwner(phone);
    const watch = await brand.mint({ owner });
    await see(phone, 'Halden & Roe');

    await brand.send(watch);
    await see(phone, 'You received a new message');
    await page.getByRole('tab', { name: '1 Notif' }).waitFor();
    await brand.send(watch);
    await page.getByRole('tab', { name: '2 Notif' }).waitFor();

    await phone.follow(`/tab/brand-list/product-detail/mainnet/${watch.id}`);
    await page.getByRole('button', { name: 'Messages 2' }).waitFor();
    expect(phone.errors).toEqual([]);
  },
);
