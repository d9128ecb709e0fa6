/*
 * Plays apps that will not take no for an answer, and checks that the wallet ends their session
 * after four refused or expired requests. Each test connects an app by its code, waits for
 * `dapp.session`, and then repeats requests or proposals until the wallet reports the
 * disconnection.
 */
import { toHex } from 'viem';
import { describe, expect } from 'vitest';
import { dapps, press, questions, scan } from './dapps.ts';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { see } from './wallet.ts';

describe.each([
  ['today', 'Authorise'],
  ['version1', 'Connect'],
] as const)('An app that asks again after each refusal: %s', (library, agree) => {
  journey('loses its session, and the user reads so', async ({ openWallet, server }) => {
    const owner = newOwner();
    const phone = await openWallet('android', { owner });
    const dapp = await dapps[library](server.url);
    await scan(phone, dapp.uri);
    await press(phone, agree);
    await dapp.session;

    const ask = (bid: number) => dapp.request('personal_sign', [toHex(`Bid ${bid}`), owner.address]);
    // Each rejection asks for the next bid at once: refusing bid 1 brings bid 2. An answered
    // request ends the chain, and bid 100 is never sent.
    const insist = (bid: number): unknown => bid < 100 && ask(bid).catch(() => insist(bid + 1));
    // Not awaited, because it has to go on asking while the loop refuses.
    insist(1);
    for (let refusals = 1; refusals <= 4; refusals++) {
      await see(phone, `Bid ${refusals}`);
      await press(phone, 'Refuse');
    }
    await see(phone, 'This app was disconnected');
    await press(phone, 'Done');

    await phone.page.reload();
    await see(phone, 'It seems that you have nothing in your wallet');
    // Asked outside `insist`, so the rejection reaches the test: the session stays ended after a
    // reload.
    await expect(ask(0)).rejects.toBeDefined();
    expect(await questions(phone).count()).toBe(0);
  });
});

journey(
  'An app that proposes sessions again and again is disconnected, whatever code it names',
  async ({ openWallet, server }) => {
    const phone = await openWallet('android', { owner: newOwner() });
    const dapp = await dapps.today(server.url);
    await scan(phone, dapp.uri);
    await press(phone, 'Authorise');
    await dapp.session;
    for (let refusals = 1; refusals <= 4; refusals++) {
      // Without this wait, "Reject" could hit the question of the round before.
      await expect.poll(() => questions(phone).count()).toBe(0);
      await dapp.proposeAgain!();
      await press(phone, 'Reject');
    }
    await see(phone, 'This app was disconnected');
  },
);

journey(
  'An app that lets its requests expire and asks again at once is disconnected',
  async ({ openWallet, server }) => {
    const phone = await openWallet('android', { owner: newOwner('4711'), hasClock: true });
    const { page } = phone;
    const dapp = await dapps.today(server.url);
    await scan(phone, dapp.uri);
    await press(phone, 'Authorise');
    await dapp.session;
    const pinPage = page.locator('app-auth');
    for (let requests = 1; requests <= 4; requests++) {
      // The expiry follows the page's clock. After one round that is 25 seconds ahead, so 20
      // seconds from the test's own time would already be over.
      await dapp.askUntil!((await page.evaluate(() => Date.now())) + 20_000, `Bid ${requests}`);
      await pinPage.waitFor();
      await page.clock.fastForward(25_000);
      await pinPage.waitFor({ state: 'detached' });
    }
    await dapp.askUntil!((await page.evaluate(() => Date.now())) + 20_000, 'Bid 5');
    await see(phone, 'This app was disconnected');
    expect(await pinPage.count()).toBe(0);
  },
);
