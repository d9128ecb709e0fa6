import { join } from 'node:path';
import { startSandbox, type Sandbox } from '@zerlin/sandbox';
import { Phone, type Device, type NativePlugins } from '@zerlin/sandbox/phone';
import type { Browser } from 'playwright-core';
import { expect, test } from 'vitest';
import { launchChromium } from './chromium/index.ts';
import { fill, type DeviceContent } from './device-content.ts';
import { serveWallet, type WalletServer } from './server.ts';

const here = import.meta.dirname;

/** How the wallet is opened. What can be said here costs no restart. */
export interface Start extends DeviceContent {
  path?: string;
  plugins?: NativePlugins;
  /** The language tag of the phone; English by default. */
  language?: string;
  /** Opens the web edition under this name. */
  host?: string;
  /** Lets the journey wind the page's clock: `page.clock.fastForward(5000)`. */
  hasClock?: boolean;
}

export type OpenWallet = (device: Device, start?: Start) => Promise<Phone>;

export interface Journey {
  browser: Browser;
  /** The outside services. Injected faults and the request log are reset after each journey. */
  sandbox: Sandbox;
  world: Sandbox;
  server: WalletServer;
  webServer: WalletServer;
  openWallet: OpenWallet;
}

/** A test that uses the built wallet as a user would, in a real browser. */
export const journey = test.extend<Journey>({
  browser: [
    async ({}, use) => {
      const browser = await launchChromium();
      await use(browser);
      await browser.close();
    },
    { scope: 'worker' },
  ],
  world: [
    async ({}, use) => {
      const world = await startSandbox();
      await use(world);
      await world.stop();
    },
    { scope: 'worker' },
  ],
  sandbox: [
    async ({ world, server }, use) => {
      await use(world);
      await world.calm();
      // A closed phone may still have requests in flight. This one passes the same servers after them, so that the
      // second reset clears them from the logs too.
      await fetch(new URL('/sandbox/countries', server.url));
      await world.calm();
    },
    { auto: true },
  ],
  server: [
    async ({ world }, use) => {
      const server = await serveWallet(join(here, '../apps/wallet/dist'), world.url);
      await use(server);
      await server.close();
    },
    { scope: 'worker' },
  ],
  webServer: [
    async ({ world }, use) => {
      const server = await serveWallet(join(here, '../apps/wallet/dist-web'), world.url);
      await use(server);
      await server.close();
    },
    { scope: 'worker' },
  ],
  openWallet: async ({ browser, server, webServer, task }, use) => {
    const phones: Phone[] = [];
    await use(async (device, { path = '/', plugins, language, host, hasClock, ...content } = {}) => {
      const phone = await Phone.unpack(browser, device, plugins);
      phones.push(phone);
      await fill(phone, content);
      if (language) {
        const speak = (tag: string) => Object.defineProperty(navigator, 'languages', { value: [tag] });
        await phone.page.addInitScript(speak, language);
      }
      if (hasClock) await phone.page.clock.install();
      const url = new URL(path, host ? webServer.url.replace('localhost', host) : server.url);
      url.searchParams.set('ionic:animated', 'false'); // no page transitions to wait for
      await phone.page.goto(url.href);
      return phone;
    });
    for (const [index, phone] of phones.entries()) {
      if (task.result?.state === 'fail') {
        await phone.page.screenshot({ path: join(here, 'failures', `${task.name} ${index + 1}.png`) });
      }
      await phone.putAway();
    }
    // Inline handlers are those of a brand's markup: the browser reports them though the sanitizer runs none.
    const blocked = phones
      .flatMap(({ errors }) => errors)
      .filter((error) => error.includes('Content Security Policy') && !error.includes('inline event handler'));
    expect(blocked, 'The Content-Security-Policy allows all that the wallet does').toEqual([]);
  },
});
