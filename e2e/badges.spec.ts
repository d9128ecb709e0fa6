import type { Phone } from '@zerlin/sandbox/phone';
import { describe, expect } from 'vitest';
import { badgeListed, useBadgeLink } from './badges.ts';
import { newOwner, noBackup } from './device-content.ts';
import { journey } from './journey.ts';
import { lookNames, looks, type LookName } from './looks.ts';
import { slideToClaim } from './passport.ts';
import {
  enterPin,
  goBack,
  loaderGone,
  openLink,
  openScanner,
  otherWallet,
  outlastToasts,
  pathOf,
  pressBackKey,
  see,
  tap,
  walletOn,
} from './wallet.ts';

const badgeList = '/tab/brand-list/poap-nft-list';
const badgePage = '/tab/brand-list/poap-detail';
const slider = ({ page }: Phone) => page.locator('app-claim-swiper, claim-slider').filter({ visible: true });

describe('A badge', () => {
  journey.for(lookNames)(
    'is claimed by its link, and then in the wallet’s list (%s)',
    async (look, { openWallet, sandbox }) => {
      const { badges } = sandbox.services;
      const { link, tokenId } = badges.claimLink();
      const phone = await openWallet('android', {
        owner: newOwner(),
        ...noBackup,
        flips: looks[look].flips,
        hasClock: true,
      });
      const { clock } = phone.page;
      await openLink(phone, link);
      await see(phone, 'Slide to claim the NFT');

      badges.queueTime = Infinity;
      await slideToClaim(phone);
      const looksAtQueue = () => badges.asked('/queue-message/:id').length;
      await expect.poll(looksAtQueue).toBeGreaterThan(0);
      await clock.fastForward(3000);
      await expect.poll(looksAtQueue).toBeGreaterThan(1);
      expect(await phone.page.getByText('Congratulations!').count()).toBe(0);
      badges.queueTime = 0;
      await clock.fastForward(3000);
      await see(phone, 'Congratulations!');
      await tap(phone, 'Continue');
      await enterPin(phone, '47114711');
      await tap(phone, 'Backup later');
      await see(phone, 'You are the owner');
      expect(pathOf(phone)).toBe(`${badgePage}/${tokenId}`);
      expect(await phone.page.getByText(/authentic|verified/i).count()).toBe(0);

      await badgeListed(phone, tokenId);
      await goBack(phone);
      await expect.poll(() => pathOf(phone)).toBe(badgeList);
    },
  );

  journey.for(lookNames)(
    'whose name has a million letters does not freeze its list or its page (%s)',
    async (look, { openWallet, sandbox }) => {
      const { flips = [], listFlips = [] } = looks[look];
      const owner = newOwner();
      const name = 'aא'.repeat(500_000); // text in two directions takes the longest
      sandbox.services.badges.give(owner.address, { name, description: name });
      const phone = await openWallet('android', { owner, flips: [...flips, ...listFlips] });
      await tap(phone, 'aאaא');
      await see(phone, 'You are the owner');
    },
  );

  journey('can’t ask its holder for a certificate', async ({ openWallet, sandbox }) => {
    const owner = newOwner();
    const watch = await (await sandbox.brand('mainnet')).mint({ owner: owner.address });
    const event_url = `zerlin:transferFrom?params=${watch.id},${otherWallet}`;
    const tokenId = sandbox.services.badges.give(owner.address, { event_url });
    const { flips } = looks.redesigned;
    const phone = await openWallet('android', { owner, flips, path: `${badgePage}/${tokenId}` });

    await see(phone, 'Open day at the workshop');
    expect(await phone.page.getByText('Website').count()).toBe(0);
  });

  journey.for<[LookName, event: string, flips?: string[]]>([
    ['legacy', 'Ownership received'],
    ['redesigned', 'POAP start', ['newProductDetail', 'newCollectionsList', 'scanFullScreen']],
  ])(
    'leads back to its list, and from there out of the app (%s)',
    async ([look, event, flips], { openWallet, sandbox }) => {
      const owner = newOwner();
      const tokenId = sandbox.services.badges.give(owner.address);
      const phone = await openWallet('android', { owner, flips });
      await badgeListed(phone, tokenId);
      await phone.follow(badgeList);
      await tap(phone, 'Open day at the workshop');
      await tap(phone, 'History');
      await see(phone, event);
      await phone.page.keyboard.press('Escape');
      await phone.page.locator('ion-modal').waitFor({ state: 'detached' });

      if (look === 'legacy') {
        // The redesigned page has no tab bar.
        await phone.page.getByRole('tab', { name: 'Settings' }).click();
        await phone.page.locator('app-setting').waitFor();
        await phone.page.getByRole('tab', { name: 'NFT' }).click();
      }
      await goBack(phone);
      await expect.poll(() => pathOf(phone)).toBe(badgeList);
      await expect
        .poll(() => pressBackKey(phone).then(() => phone.calls.some(({ method }) => method === 'minimizeApp')))
        .toBe(true);
    },
  );

  journey.for<[LookName, language: string, link: string, history: string, event: string]>([
    ['legacy', 'en-US', 'Click to see attached link', 'History', 'Open day at the workshop starts'],
    ['legacy', 'es', 'Abrir el enlace adjunto', 'Historial', 'Inicio: Open day at the workshop'],
    ['redesigned', 'en-US', 'Website', 'History', 'POAP start'],
    ['redesigned', 'es', 'Sitio web', 'Historial', 'Inicio del POAP'],
  ])(
    'names its link and its days in the phone’s language (%s, %s)',
    async ([look, language, link, history, event], { openWallet, sandbox }) => {
      const owner = newOwner();
      const path = `${badgePage}/${sandbox.services.badges.give(owner.address)}`;
      const phone = await openWallet('android', { owner, language, flips: looks[look].flips, path });
      await see(phone, link);
      await tap(phone, history);
      await see(phone, event);
    },
  );

  journey('that the wallet holds already opens in place of a link', async ({ openWallet, sandbox }) => {
    const { badges } = sandbox.services;
    const owner = newOwner();
    const tokenId = badges.give(owner.address);
    const phone = await openWallet('android', { owner });
    await phone.camera.hold(badges.claimLink().link);
    await openScanner(phone);

    await see(phone, 'You are the owner');
    expect(pathOf(phone)).toBe(`${badgePage}/${tokenId}`);
    expect(await slider(phone).count()).toBe(0);
    await badgeListed(phone, tokenId);
    await goBack(phone);
    await expect.poll(() => pathOf(phone)).toBe(badgeList);
  });

  journey('does not bring back a user who has left its link', async ({ openWallet, sandbox }) => {
    const { badges } = sandbox.services;
    const owner = newOwner();
    badges.give(owner.address);
    const phone = await openWallet('android', { owner });
    const { page } = phone;
    let answer!: () => void;
    badges.fail('/actions/scan/:address/:eventId', { late: new Promise<void>((resolve) => (answer = resolve)) });
    await openLink(phone, badges.claimLink().link);
    await expect.poll(() => badges.asked('/actions/scan/:address/:eventId').length).toBe(1);

    await page.getByRole('tab', { name: 'Settings' }).click();
    await see(phone, 'Security');
    const reply = page.waitForResponse(/\/actions\/scan\/\w+\/\d+$/);
    answer();
    await reply;
    await page.getByRole('tab', { name: 'Notif' }).click();
    await see(phone, 'any notifications yet');
    expect(pathOf(phone)).toBe('/tab/noti');
  });

  journey('whose link somebody else has used can’t be claimed', async ({ openWallet, sandbox }) => {
    const [used, contested] = [sandbox.services.badges.claimLink(), sandbox.services.badges.claimLink()];
    await useBadgeLink(sandbox, used.hash);
    const phone = await openWallet('iphone', { owner: newOwner() });
    await openLink(phone, used.link);
    await see(phone, "You can't get ownership");
    expect(await slider(phone).count()).toBe(0);

    await openLink(phone, contested.link);
    await slider(phone).waitFor();
    await useBadgeLink(sandbox, contested.hash);
    await slideToClaim(phone);
    await see(phone, 'Somebody else has just claimed it');
    await tap(phone, 'OK');
    await see(phone, "You can't get ownership");
    await loaderGone(phone);
  });

  journey.for(lookNames)(
    'whose claim has failed is not promised, and still found if it comes (%s)',
    async (look, { openWallet, sandbox }) => {
      const { badges } = sandbox.services;
      const { link, tokenId } = badges.claimLink();
      badges.queueTime = Infinity;
      badges.fail('/queue-message/:id', () => ({ status: 'FINISH_WITH_ERROR' }));
      const phone = await openWallet('android', { owner: newOwner(), flips: looks[look].flips, hasClock: true });
      await openLink(phone, link);
      await slideToClaim(phone);
      await see(phone, 'An error occured');
      await tap(phone, 'OK');
      await slider(phone).waitFor();

      await phone.page.reload(); // the link's record still names this wallet
      await see(phone, 'Your claim is not confirmed yet');
      expect(await slider(phone).count()).toBe(0);
      badges.queueTime = 0;
      await phone.page.clock.fastForward(10_000);
      await see(phone, 'You are the owner');
      expect(pathOf(phone)).toBe(`${badgePage}/${tokenId}`);
    },
  );

  journey('that does not exist is told so, over a backdrop that stays until a tap', async ({ openWallet, sandbox }) => {
    const phone = await openWallet('android', { hasClock: true });
    const { page } = phone;
    await walletOn(phone);
    await openLink(phone, 'https://badges.localhost/claim/nothing');
    const toast = page.locator('ion-toast');
    const backdrop = page.locator('app-not-exist-toast');
    await toast.waitFor();
    await outlastToasts(phone);
    expect(await backdrop.isVisible()).toBe(true);

    await backdrop.click();
    await backdrop.waitFor({ state: 'hidden' });
    let answer!: () => void;
    sandbox.services.badges.fail('*', { late: new Promise<void>((resolve) => (answer = resolve)) });
    await tap(phone, 'Try again');
    await page.getByRole('progressbar').waitFor();
    answer();
    await toast.waitFor();
    await backdrop.click({ position: { x: 200, y: 150 } });
    await toast.waitFor({ state: 'detached', timeout: 3000 });
  });
});
