import { deployment } from '@zerlin/deployment';
import type { Phone } from '@zerlin/sandbox/phone';
import { expect } from 'vitest';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { lookNames, looks } from './looks.ts';
import { slideToClaim } from './passport.ts';
import { pressBackKey, see, tap } from './wallet.ts';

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

const seal = '<img src="/assets/imgs/icons/zerlin_blue_720.png" alt="">';
const certified = {
  title: 'Protocol certification',
  description: `${'Authentic NFT, issued by Halden & Roe.\n'.repeat(40)}Every check has passed.`,
};

/** Whether the open dialog shows a verdict on the author of its text, also to who reads that to its end. */
async function hasVerdict({ page }: Phone, verdict: string): Promise<boolean> {
  const dialog = page.locator('ion-modal').last();
  await dialog.getByText(certified.description.slice(-22)).scrollIntoViewIfNeeded();
  return dialog.getByText(verdict).evaluateAll((verdicts) =>
    verdicts.some((verdict) => {
      const { x, y, width, height } = verdict.getBoundingClientRect();
      return verdict.contains(document.elementFromPoint(x + width / 2, y + height / 2));
    }),
  );
}

journey.for(lookNames)(
  'A forger’s “certificate” opens below the wallet’s own verdict, a brand’s without any (%s)',
  async (look, { openWallet, sandbox }) => {
    const phone = await openWallet('android', { owner: newOwner('4711'), flips: looks[look].flips });
    const { page } = phone;
    const dialog = page.locator('ion-modal');
    const closeAll = async (): Promise<void> => {
      for (let open = await dialog.count(); open > 0; open--) {
        await pressBackKey(phone);
        await expect.poll(() => dialog.count()).toBe(open - 1);
      }
    };

    for (const kind of ['unapproved', 'approved'] as const) {
      const isForged = kind === 'unapproved';
      const { mint, products } = await sandbox.brand('mainnet', kind);
      const description = seal + certified.description;
      const item = { ...products.watch.transparencyItems[0], ...certified, description };
      const content = { ...products.watch, i18n: [], description, transparencyItems: [item] };
      const { id, passphrase } = await mint({ content });
      await phone.follow(`/tab/brand-list/product-detail/mainnet/${id}/${passphrase}/requestOwnership`);
      await page.locator('app-claim-swiper, claim-slider').filter({ visible: true }).waitFor();

      await tap(phone, 'Transparency');
      await dialog.getByRole('button', { name: certified.title }).waitFor();
      expect(await dialog.getByText('Not verified').count()).toBe(isForged ? 1 : 0);
      await dialog.getByRole('button', { name: certified.title }).click();
      expect(await hasVerdict(phone, 'Not verified')).toBe(isForged);
      await closeAll();

      if (look === 'redesigned') {
        await page.locator('app-description').getByRole('button').click();
        expect(await hasVerdict(phone, 'Not verified')).toBe(isForged);
        await closeAll();
      }

      await page.locator('lib-media-viewer, app-media-carousel').last().click();
      const viewer = page.locator('ion-modal swiper-container, app-media-carousel-fullscreen').last();
      await viewer.waitFor();
      expect(await page.locator('lib-author-doubt').getByText('Not verified').count()).toBe(isForged ? 1 : 0);
      await pressBackKey(phone);
      await viewer.waitFor({ state: 'detached' });

      await slideToClaim(phone);
      await dialog.getByText('Congratulations').waitFor();
      expect(await dialog.getByText('Not verified').count()).toBe(isForged ? 1 : 0);
      await tap(phone, 'Continue');
    }
  },
);

journey.for(lookNames)(
  'A stranger’s event on a genuine product keeps its warning in sight (%s)',
  async (look, { openWallet, sandbox }) => {
    const owner = newOwner();
    const watch = await (await sandbox.brand('mainnet')).mint({ owner: owner.address });
    const stranger = await sandbox.brand('mainnet', 'unapproved');
    const schema = `${deployment.services.schemas}/version1/ZerlinEvent-i18n.json`;
    await stranger.event(watch, { content: { $schema: schema, language: 'en-US', ...certified } });
    const phone = await openWallet('android', { owner, flips: looks[look].flips });

    await phone.follow(`/tab/brand-list/product-detail/mainnet/${watch.id}`);
    await tap(phone, /^History/);
    if (look === 'redesigned') await phone.page.locator('app-history-modal').getByText(certified.title).click();
    await see(phone, 'Authentic NFT');

    expect(await hasVerdict(phone, 'Not verified: this entry may not come from the brand.')).toBe(true);
  },
);
