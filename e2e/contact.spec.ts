/*
 * Takes the contact form through three journeys against the sandbox's contact service. The first
 * sends two messages and reads the ticket that arrives for each. The others make the form's script
 * hang or fail, and expect the phone to open a mail address instead. An empty list from
 * openedAddresses therefore means that no mail was begun.
 */
import { expect } from 'vitest';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { openedAddresses, see, tap, walletOn } from './wallet.ts';

const settings = { flips: ['hubspotContact'], path: '/tab/setting' };

journey(
  'The contact form tells the support about the wallet, each time it is opened',
  async ({ openWallet, sandbox }) => {
    const owner = newOwner();
    const phone = await openWallet('iphone', { ...settings, owner });
    const { page } = phone;

    // The second round shows that a reopened form works like a new one. Because at(-1) reads the
    // newest ticket, a second form that sent nothing would leave the first message there and fail.
    for (const message of ['My watch is lost', 'I have found it']) {
      await tap(phone, 'Contact us');
      const form = page.frameLocator('#hubspotForm iframe');
      await form.getByLabel('Your message').fill(message);
      await form.getByRole('button', { name: 'Send' }).click();

      await see(phone, 'We took your request into account.');
      await page.locator('app-contact-modal').waitFor({ state: 'detached' });
      expect(sandbox.services.contact.tickets.at(-1)).toMatchObject({
        formId: 'sandbox-form-en',
        message,
        'TICKET.wallet_address': owner.address,
        'TICKET.app_usefd': 'norelle_beauty_wallet',
        'TICKET.appversioncode': '2.316.0',
        'TICKET.appbuildnmbr': '2316000',
        'TICKET.smartphone_model': 'Pixel 7',
      });
    }
    expect(openedAddresses(phone)).toEqual([]);
  },
);

journey(
  'A contact form that never loads gives way to a mail, but not once it is closed',
  async ({ openWallet, sandbox }) => {
    const phone = await openWallet('android', { ...settings, hasClock: true });
    const { page } = phone;
    await walletOn(phone); // wound on any sooner, the clock would end the wait for it
    sandbox.services.contact.fail('/embed.js', 'silent');

    await tap(phone, 'Contact us');
    await tap(phone, 'Close');
    await page.locator('app-contact-modal').waitFor({ state: 'detached' });
    // These 90 seconds count for the closed form only. With the 20 that follow, its wait reaches
    // 110 seconds, while the second form has waited just 20 and must stay open.
    await page.clock.runFor(90_000);
    await tap(phone, 'Contact us');
    await page.locator('app-contact-modal').getByRole('progressbar').waitFor();
    await page.clock.runFor(20_000); // the first form's time is up
    expect(await page.locator('app-contact-modal').isVisible()).toBe(true);
    expect(openedAddresses(phone)).toEqual([]);

    // Now the second form has waited 20 + 80 = 100 seconds itself, so it closes and the mail
    // opens, once.
    await page.clock.runFor(80_000);
    await page.locator('app-contact-modal').waitFor({ state: 'detached' });
    await expect.poll(() => openedAddresses(phone)).toEqual(['mailto:contact@maker.localhost']);
  },
);

journey('Without the form’s host, the user can write a mail at once', async ({ openWallet, sandbox }) => {
  const phone = await openWallet('android', settings);
  sandbox.services.contact.fail('/embed.js', 500);

  await tap(phone, 'Contact us');

  await expect.poll(() => openedAddresses(phone)).toEqual(['mailto:contact@maker.localhost']);
  // The same phone must get the form again, so a failed load may not be remembered.
  sandbox.services.contact.heal();
  await tap(phone, 'Contact us');
  await phone.page.frameLocator('#hubspotForm iframe').getByRole('button', { name: 'Send' }).waitFor();
});
