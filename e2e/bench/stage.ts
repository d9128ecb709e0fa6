import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { startSandbox, type Certificate } from '@zerlin/sandbox';
import { Phone, type Device } from '@zerlin/sandbox/phone';
import type { ZerlinWallet } from '@zerlin/zerlinjs';
import type { JSHandle, Page } from 'playwright-core';
import { mnemonicToAccount } from 'viem/accounts';
import { launchChromium } from '../chromium/index.ts';
import { fill } from '../device-content.ts';
import { loadSdk } from '../sdk-in-page.ts';
import { serveWallet, type WalletServer } from '../server.ts';
import { seen } from '../sight.ts';
import { serveByHttp2 } from './http2.ts';
import { allFlips, look } from './look.ts';

/** Latency added to every request, in ms. */
export const delay = 400;
export const cpuSlowdown = 4;

/** Milliseconds without a download after which the wallet has preloaded its pages. */
const quietTime = 2000;

/** Gives a phone the wallet of this phrase. It is backed up, so that no reminder covers its lists. */
export const holding =
  (phrase: string) =>
  ({ memory }: Phone): void => {
    const { address } = mnemonicToAccount(phrase);
    const backup = { address, type: 'manual', date: Date.now(), isBackedUp: true };
    memory.secrets.set('ZerlinKeyStore_mnemonic', phrase);
    memory.preferences.set('hasBackupStatusKey', JSON.stringify([backup]));
  };

export type Stage = Awaited<ReturnType<typeof openStage>>;

/** A slow sandbox with a brand, and slow phones that run the built wallet or the bare SDK. */
export async function openStage() {
  const sandbox = await startSandbox();
  const brand = await sandbox.brand('mainnet');
  const serve = (folder: string): Promise<WalletServer> =>
    serveWallet(join(import.meta.dirname, '../../apps/wallet', folder), sandbox.url);
  const [server, webServer] = await Promise.all([serve('dist'), serve('dist-web')]);
  const webFront = await serveByHttp2(webServer.url);
  const browser = await launchChromium();
  sandbox.delayReplies(delay);

  /** Only one phone runs at a time, so that none takes the CPU from another. */
  async function newPhone(device: Device = 'android'): Promise<Phone> {
    for (const context of browser.contexts()) await context.close();
    const phone = await Phone.unpack(browser, device);
    await fill(phone, { flips: allFlips });
    const devTools = await phone.page.context().newCDPSession(phone.page);
    await devTools.send('Emulation.setCPUThrottlingRate', { rate: cpuSlowdown });
    return phone;
  }

  return {
    sandbox,
    brand,
    url: `${server.url}/`,
    newPhone,

    /** A certificate's link, as it leads to the web edition. */
    webLink({ id, passphrase }: Certificate): string {
      return `https://mainnet.localhost:${webFront.port}/${id},${passphrase}`;
    },

    /** A wallet that has finished its start and shows the collection. Its user has seen the tour of the passport. */
    async runningWallet(prepare?: (phone: Phone) => unknown): Promise<Phone> {
      const phone = await newPhone();
      phone.memory.secrets.set('ZerlinKeyStore_onBoardingStatus', 'true');
      await prepare?.(phone);
      let lastDownload = Date.now();
      phone.page.on('response', (response) => {
        if (response.url().endsWith('.js')) lastDownload = Date.now();
      });
      const hasReported = phone.page.waitForResponse(/\/analytics\//, { timeout: 60_000 }); // the start's last step
      await Promise.all([hasReported, phone.page.goto(server.url)]);
      await seen(phone.page, { selector: `app-product h2, app-empty-state, ${look.brandTile}` });
      while (Date.now() - lastDownload < quietTime) await setTimeout(100);
      return phone;
    },

    /** A new wallet of the SDK, alone in a page, with the options that the app gives it. */
    async bareWallet(prepare?: (page: Page) => unknown): Promise<JSHandle<ZerlinWallet>> {
      const { page } = await newPhone();
      await loadSdk(page, server.url);
      await prepare?.(page);
      return page.evaluateHandle(async () => {
        const wallets = await new sdk.Zerlin().init('mainnet', {
          transactionOptions: { gas: 400_000, gasPrice: 10_000_000_000 },
          blockchainProxy: { enable: true, host: '/sandbox/indexing/report' },
        });
        return wallets.fromRandomMnemonic();
      });
    },

    async [Symbol.asyncDispose](): Promise<void> {
      await browser.close();
      webFront.close();
      await Promise.all([server.close(), webServer.close(), sandbox.stop()]);
    },
  };
}
