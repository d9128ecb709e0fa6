import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { startSandbox, type Certificate, type Sandbox } from '@zerlin/sandbox';
import { Phone, type Device } from '@zerlin/sandbox/phone';
import type { ZerlinWallet } from '@zerlin/zerlinjs';
import type { JSHandle, Page } from 'playwright-core';
import { launchChromium } from '../chromium/index.ts';
import { fill, type DeviceContent } from '../device-content.ts';
import { loadSdk } from '../sdk-in-page.ts';
import { serveWallet, type WalletServer } from '../server.ts';
import { seen } from '../sight.ts';
import { serveByHttp2 } from './http2.ts';
import { allFlips, look } from './look.ts';

export const thisBuild = join(import.meta.dirname, '../../apps/wallet');

/** Latency added to every request, in ms. */
export const delay = 400;
export const cpuSlowdown = 4;

/** Milliseconds without a download after which the wallet has preloaded its pages. */
const quietTime = 2000;

/** Makes the CPU so many times slower, for one page. */
export async function slowDown(page: Page, rate: number): Promise<void> {
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('Emulation.setCPUThrottlingRate', { rate });
}

export type Stage = Awaited<ReturnType<typeof openStage>>;

/** A slow sandbox with a brand, and slow phones that run the bare SDK, or the wallet of one of the builds. */
export async function openStage(builds: readonly string[] = [thisBuild]) {
  const sandbox = await startSandbox();
  const brand = await sandbox.brand('mainnet');
  const chain = await sandbox.chain('mainnet');
  const servers = new Map(
    await Promise.all(builds.map(async (build) => [build, await serve(build, sandbox)] as const)),
  );
  let server = servers.get(builds[0]!)!;
  const browser = await launchChromium();

  /** Makes the sandbox fast again. A newcomer has his coin at once, as a wait for it would hide how fast a claim is. */
  async function calm(): Promise<void> {
    await sandbox.calm();
    chain.fundingTime = 0;
  }

  await calm();
  sandbox.delayReplies(delay);

  /** Only one phone runs at a time, so that none takes the CPU from another. */
  async function newPhone(device: Device = 'android', content?: DeviceContent): Promise<Phone> {
    for (const context of browser.contexts()) await context.close();
    const phone = await Phone.unpack(browser, device);
    await fill(phone, { flips: allFlips, ...content });
    await slowDown(phone.page, cpuSlowdown);
    // `waits` reads the page's requests. The browser would list only the first 250.
    await phone.page.addInitScript(() => performance.setResourceTimingBufferSize(10_000));
    return phone;
  }

  /** Starts the wallet, or starts it again, and waits until it has nothing more to load. */
  async function start({ page }: Phone): Promise<void> {
    let lastDownload = Date.now();
    page.on('response', (response) => {
      if (response.url().endsWith('.js')) lastDownload = Date.now();
    });
    const hasReported = page.waitForResponse(/\/analytics\//, { timeout: 60_000 }); // the start's last step
    await Promise.all([hasReported, page.goto(server.url)]);
    await seen(page, { selector: `app-product h2, app-empty-state, ${look.brandTile}, ${look.productTile}` });
    while (Date.now() - lastDownload < quietTime) await setTimeout(100);
  }

  return {
    sandbox,
    brand,
    calm,
    newPhone,
    start,

    /** The address of the wallet on a phone. */
    get url(): string {
      return `${server.url}/`;
    },

    /** From now on, phones run this build. */
    use(build: string): void {
      server = servers.get(build)!;
    },

    /** A certificate's link, as it leads to the web edition. */
    webLink({ id, passphrase }: Certificate): string {
      return `https://mainnet.localhost:${server.webPort}/${id},${passphrase}`;
    },

    /** A wallet that has finished its start and shows the collection. Its user has seen the tour of the passport. */
    async runningWallet(content?: DeviceContent, prepare?: (phone: Phone) => unknown): Promise<Phone> {
      const phone = await newPhone('android', content);
      phone.memory.secrets.set('ZerlinKeyStore_onBoardingStatus', 'true');
      await prepare?.(phone);
      await start(phone);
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
      await Promise.all([...servers.values()].map((server) => server.close()));
      await sandbox.stop();
    },
  };
}

/** Serves both editions of a build: the folder of an `apps/wallet` in which they lie. */
async function serve(build: string, sandbox: Sandbox) {
  const editions = ['dist', 'dist-web'].map((folder) => serveWallet(join(build, folder), sandbox.url));
  const [app, web] = (await Promise.all(editions)) as [WalletServer, WalletServer];
  const webFront = await serveByHttp2(web.url);
  return {
    url: app.url,
    webPort: webFront.port,
    async close(): Promise<void> {
      webFront.close();
      await Promise.all([app.close(), web.close()]);
    },
  };
}
