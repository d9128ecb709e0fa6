import type { Phone } from '@zerlin/sandbox/phone';
import { expect } from 'vitest';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { lookNames, looks } from './looks.ts';
import { see, tap } from './wallet.ts';

/** Marks the address of a picture. */
function addTo(address: string, name: string): string {
  const url = new URL(address);
  url.searchParams.set(name, '1');
  return url.href;
}

const openTab = ({ page }: Phone, name: string): Promise<void> => page.getByRole('tab', { name }).click();

journey.for(lookNames)(
  'What a stranger’s brand sends has no pictures outside its own passport, and says that it is not verified (%s)',
  async (look, { openWallet, sandbox }) => {
    const owner = newOwner();
    const [brand, stranger] = [await sandbox.brand('mainnet'), await sandbox.brand('mainnet', 'unapproved')];
    const { bag } = stranger.products;
    const medias = (bag['medias'] as { url: string }[]).map((media) => ({
      ...media,
      url: addTo(media.url, 'stranger'),
    }));
    const watch = await brand.mint({ owner: owner.address });
    await stranger.event(watch);
    const sent = await stranger.mint({ owner: owner.address, content: { ...bag, medias } });
    await stranger.send(sent);
    const { flips = [], listFlips = [], tiles } = looks[look];
    const phone = await openWallet('android', {
      owner,
      flips: look === 'redesigned' ? [...flips, ...listFlips, 'newNotificationsPage'] : undefined,
      path: '/assets/icon/favicon.svg',
    });
    const { page } = phone;
    const pictures: string[] = [];
    page.on('request', (request) => request.resourceType() === 'image' && pictures.push(request.url()));
    const strangers = (): string[] => pictures.filter((url) => /stranger|Copper|workshop\.svg$/.test(url));
    const tile = (name: string) => page.locator(tiles).filter({ visible: true, hasText: name });

    await page.goto(new URL('/', page.url()).href);
    await tile('Copper Fox').getByText('Not verified').waitFor();
    await expect.poll(() => pictures.some((url) => url.includes('Halden'))).toBe(true);
    expect(await tile('Halden & Roe').getByText('Not verified').count()).toBe(0);

    await tap(phone, 'Copper Fox');
    await tile('Corso').getByText('Not verified').waitFor();
    await openTab(phone, 'Notif');
    await page.locator('app-noti').getByRole('button', { name: 'Corso' }).click();
    await see(phone, 'Welcome to the family');
    await tap(phone, 'Notification options');
    await page.locator('ion-toggle:not([disabled])').waitFor();
    await page.waitForTimeout(500);
    expect(strangers()).toEqual([]);

    await phone.follow(`/tab/brand-list/product-detail/mainnet/${watch.id}`);
    await tap(phone, /^History/);
    await see(phone, 'Not verified: this entry');
    if (look === 'redesigned') await page.locator('app-history-modal').getByText('Serviced').click();
    await see(phone, 'Cleaned, oiled and tested');
    await page.waitForTimeout(500);
    expect(strangers()).toEqual([]);
    await tap(phone, 'Close');

    await phone.follow(`/tab/brand-list/product-detail/mainnet/${sent.id}`);
    await expect.poll(strangers).not.toEqual([]);
    await page.locator('lib-brand-band, app-header').getByText('Copper Fox').waitFor();
    await page.waitForTimeout(500);
    expect(strangers().filter((url) => url.includes('logo'))).toEqual([]); // it could be a genuine brand's

    // What the chain has said once holds at the next start, though it can't be asked.
    sandbox.services.contracts.fail('*', 'silent');
    await page.goto(new URL('/assets/icon/favicon.svg', page.url()).href);
    pictures.length = 0;
    await page.goto(new URL('/', page.url()).href);
    await tile('Copper Fox').getByText('Not verified').waitFor();
    await expect.poll(() => pictures.some((url) => url.includes('Halden'))).toBe(true);
    expect(strangers()).toEqual([]);
  },
);
