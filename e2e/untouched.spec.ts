import type { Phone } from '@zerlin/sandbox/phone';
import { expect } from 'vitest';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { lookNames, looks } from './looks.ts';
import { openRedesignedPassport, openTestnetPassport } from './passport.ts';
import { openScanner, pathOf, pressBackKey, see, tap } from './wallet.ts';

const expectToPlay = ({ page }: Phone, isPlaying: boolean): Promise<void> =>
  expect
    .poll(() => page.locator('video:not([inert] *)').evaluate((it: HTMLVideoElement) => !it.paused))
    .toBe(isPlaying);

/** Winds the phone's clock by just under five minutes, and then past them. */
async function leaveAlone(phone: Phone): Promise<void> {
  await expectToPlay(phone, true);
  await phone.page.clock.fastForward(270_000);
  await expectToPlay(phone, true);
  await phone.page.clock.fastForward(30_000);
  await expectToPlay(phone, false);
}

journey(
  'A camera that nobody uses rests until the next touch, which does its work',
  async ({ openWallet, sandbox }) => {
    const { id, passphrase, link } = await (await sandbox.brand('mainnet')).mint();
    const phone = await openWallet('android', { owner: newOwner(), hasClock: true });
    await openScanner(phone);
    await see(phone, 'Hold the code inside the frame');

    await leaveAlone(phone);
    await tap(phone, 'Light');
    await expectToPlay(phone, true);
    expect(await phone.camera.isTorchOn()).toBe(true);

    await leaveAlone(phone);
    await phone.camera.hold(link);
    await phone.page.getByText('Hold the code inside the frame').tap();
    await expect.poll(() => pathOf(phone)).toContain(`/${id}/${passphrase}/`);
  },
);

journey.for(lookNames)(
  'A film rests, too, until a screen reader’s click or the user’s return, and for good once it is left (%s)',
  async (look, { openWallet, sandbox }) => {
    const { mint, products } = await sandbox.brand('testnet');
    const medias = products.shoe.medias.slice(1, 3);
    const film = await mint({ content: { ...products.shoe, medias } });
    const phone = await openWallet('android', { flips: looks[look].flips, hasClock: true });
    if (look === 'legacy') await openTestnetPassport(phone, film);
    else await openRedesignedPassport(phone, film, 'testnet');

    await leaveAlone(phone);
    await phone.page.evaluate(() => document.querySelector('h1')!.click());
    await leaveAlone(phone);
    await phone.page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
    await leaveAlone(phone);
    const left = await phone.page.locator('video:not([inert] *)').elementHandle();
    await pressBackKey(phone);
    await phone.page.locator('video').waitFor({ state: 'detached' });
    await phone.page.locator('ion-tab-bar').click();
    expect(await left!.evaluate((it: HTMLVideoElement) => it.paused)).toBe(true);
  },
);
