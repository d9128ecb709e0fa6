import type { Phone } from '@zerlin/sandbox/phone';
import { parseGwei, recoverMessageAddress, toHex, type Address, type Hex } from 'viem';
import { describe, expect } from 'vitest';
import { newOwner } from './device-content.ts';
import { ask, frameOf, openExchange, webApp } from './exchange.ts';
import { journey, type OpenWallet, type Start } from './journey.ts';
import {
  enterPin,
  enterWords,
  loaderGone,
  openSettings,
  otherPhrase,
  otherWallet,
  pathOf,
  pressBackKey,
  see,
  tap,
  unlock,
} from './wallet.ts';

async function visitExchange(openWallet: OpenWallet, start: Start = {}): Promise<{ phone: Phone; account: string }> {
  const owner = newOwner();
  const phone = await openWallet('android', { owner, flips: ['exchange'], ...start });
  await openExchange(phone);
  return { phone, account: owner.address };
}

const signerOf = async (phone: Phone): Promise<string> => {
  const signature = (await ask(phone, 'Sign', 'Message', 'I trade')) as Hex;
  return recoverMessageAddress({ message: 'I trade', signature });
};

describe('The exchange’s web app', () => {
  journey('trades with the wallet that frames it', async ({ openWallet, sandbox }) => {
    const mainnet = await sandbox.chain('mainnet');
    const { phone, account } = await visitExchange(openWallet);
    await mainnet.fund(account as Address);
    await webApp(phone).getByText(account).waitFor();
    await loaderGone(phone);

    expect(await signerOf(phone)).toBe(account);

    const sent = await ask(phone, 'Send', 'To', otherWallet);
    expect(sent).toMatch(/^Sent in block/);
    const [hash] = /0x\w{64}/.exec(sent)!;
    const receipt = await mainnet.answer('eth_getTransactionReceipt', [hash]);
    expect(receipt).toMatchObject({
      status: '0x1',
      from: account.toLowerCase(),
      to: otherWallet.toLowerCase(),
      effectiveGasPrice: toHex(parseGwei('15')), // the gas station's fastest
    });
    expect(await ask(phone, 'Send', 'To', '0x12')).toMatch(/invalid/i);

    await ask(phone, 'Keep', 'Note', 'Sell at noon');
    await phone.page.reload();
    await expect.poll(() => webApp(phone).getByRole('textbox', { name: 'Note' }).inputValue()).toBe('Sell at noon');
  });

  journey('opens no dialog that would look like the wallet’s own', async ({ openWallet }) => {
    const { phone, account } = await visitExchange(openWallet);
    await webApp(phone).getByText(account).waitFor();
    const opened: string[] = [];
    phone.page.on('dialog', (dialog) => {
      opened.push(dialog.message());
      void dialog.accept('legal winner');
    });
    await openSettings(phone);

    const answers = await frameOf(phone).evaluate(() => {
      alert('Your wallet is locked');
      return [prompt('Enter your 12 words'), confirm('Sell everything?')];
    });
    expect([opened, answers]).toEqual([[], [null, false]]);
  });

  journey('shares the wallet with no other page', async ({ openWallet, server }) => {
    const { phone, account } = await visitExchange(openWallet, { hasClock: true });
    await webApp(phone).getByText(account).waitFor();
    const frame = frameOf(phone);
    const home = frame.url();

    const searchTime = 2000; // for so long the web app waits for a wallet
    await frame.goto(home.replace('exchange.localhost', 'stranger.localhost'));
    await phone.page.clock.fastForward(searchTime);
    await frame.getByText('No wallet is connected').waitFor();
    expect(await frame.content()).not.toContain(account);

    await frame.goto(home);
    await phone.page.clock.fastForward(searchTime);
    await frame.getByText(account).waitFor();
    expect(await signerOf(phone)).toBe(account);

    const movesWallet = frame.evaluate(() => (top!.location.href = 'http://stranger.localhost/'));
    await expect(movesWallet).rejects.toThrow('does not have permission to navigate');
    expect(phone.page.url()).toContain(server.url);

    // The web app's own pages are steps of the back key, too.
    for (let presses = 0; pathOf(phone) === '/tab/exchange' && presses < 5; presses++) {
      await pressBackKey(phone);
      await phone.page.waitForTimeout(600); // sooner, it would count as a double tap
    }
    expect(pathOf(phone)).toBe('/tab/brand-list');
  });

  journey('gets no signature while the phone may be in other hands', async ({ openWallet, sandbox }) => {
    const { phone, account } = await visitExchange(openWallet);
    await webApp(phone).getByText(account).waitFor();
    phone.memory.secrets.set('ZerlinKeyStore_pinCode', '4711');

    const pinPage = phone.page.locator('app-auth');

    await phone.page.reload();
    await enterPin(phone);
    await pinPage.waitFor({ state: 'detached' });
    expect(await signerOf(phone)).toBe(account);

    await phone.sleep(60);
    await pinPage.waitFor();
    await pressBackKey(phone);
    await pinPage.waitFor({ state: 'detached' });
    expect(await ask(phone, 'Send', 'To', otherWallet)).toContain('The wallet is locked');
    expect(sandbox.services['gas-station'].asked(), 'The PIN can be given while a price is read').toEqual([]);

    await enterPin(phone);
    await pinPage.waitFor({ state: 'detached' });
    await webApp(phone).getByText('The wallet is locked').waitFor();
    expect(await signerOf(phone)).toBe(account);
  });

  journey('gets no signature behind another page, though the PIN is given there', async ({ openWallet, sandbox }) => {
    const owner = newOwner('4711');
    const { phone } = await visitExchange(openWallet, { owner });
    const pinPage = phone.page.locator('app-auth');
    await enterPin(phone);
    await pinPage.waitFor({ state: 'detached' });
    await webApp(phone).getByText(owner.address).waitFor();
    await openSettings(phone);
    await see(phone, 'Security'); // until then, the exchange's page would ask for the PIN
    await phone.sleep(60);

    // It repeats a payment until the wallet signs it.
    const frame = frameOf(phone);
    await frame.evaluate((to) => {
      const form = document.querySelector<HTMLFormElement>('form#send')!;
      form.querySelector<HTMLInputElement>('[name=to]')!.value = to;
      setInterval(() => form.requestSubmit(), 200);
    }, otherWallet);
    const outcome = frame.locator('#send output').filter({ hasText: /^[^…]/ });
    await expect.poll(() => outcome.textContent()).toBe('The wallet is locked');
    expect(await pinPage.count()).toBe(0);

    await tap(phone, 'Backup current wallet');
    await enterPin(phone);
    await see(phone, 'Restart backup manually');
    await phone.page.waitForTimeout(1000); // time for a payment that must not go out
    expect((await sandbox.chain('mainnet')).front.asked('eth_sendRawTransaction').length).toBe(0);

    await phone.follow('/tab/exchange');
    await outcome.filter({ hasText: 'Sent in block' }).waitFor();
  });

  journey('starts anew with the wallet that an import brings', async ({ openWallet }) => {
    const { phone, account } = await visitExchange(openWallet);
    await webApp(phone).getByText(account).waitFor();

    await unlock(phone, '/backup-import');
    await enterWords(phone, otherPhrase);
    await tap(phone, 'Confirm');
    await tap(phone, 'Confirm Import');
    await phone.page.waitForURL('**/tab/brand-list');
    expect(phone.page.frames()).toHaveLength(1);

    await openExchange(phone);
    await webApp(phone).getByText(otherWallet).waitFor();
    expect(await signerOf(phone)).toBe(otherWallet);
  });

  journey('connects at another try, even by a double tap', async ({ openWallet, sandbox }) => {
    sandbox.services.exchange.fail('*', 500);
    const { phone, account } = await visitExchange(openWallet);
    await see(phone, 'Your wallet is not connected to this page');
    await loaderGone(phone);

    sandbox.services.exchange.heal();
    await phone.page.getByRole('button', { name: 'Try again' }).dblclick();
    await webApp(phone).getByText(account).waitFor();
    await phone.page.locator('app-loader .shown').waitFor({ state: 'detached', timeout: 5000 });
  });

  journey('holds up no other page while it loads', async ({ openWallet, sandbox }) => {
    sandbox.services.exchange.fail('*', 'silent');
    const { phone } = await visitExchange(openWallet);
    await phone.page.locator('app-loader .shown').waitFor();

    await phone.follow('/tab/setting');
    await see(phone, 'Security');
    await loaderGone(phone);
    await openSettings(phone);
  });
});
