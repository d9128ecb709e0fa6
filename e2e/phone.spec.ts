import type { App as AppPlugin } from '@capacitor/app';
import { Phone } from '@zerlin/sandbox/phone';
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, onTestFinished } from 'vitest';
import { journey } from './journey.ts';

// The globals that these tests use inside the page.
interface PluginPage {
  Capacitor: { Plugins: { App: typeof AppPlugin } };
  resumed: number;
  listening: { remove(): Promise<void> };
}

journey('a plugin’s events reach a listener until it is removed', async ({ openWallet }) => {
  const phone = await openWallet('android');
  const resumed = (): Promise<number> => phone.page.evaluate(() => (window as unknown as PluginPage).resumed);
  await phone.page.evaluate(async () => {
    const page = window as unknown as PluginPage;
    page.resumed = 0;
    page.listening = await page.Capacitor.Plugins.App.addListener('resume', () => page.resumed++);
  });

  await phone.send('App', 'resume');
  await phone.send('App', 'pause');
  expect(await resumed()).toBe(1);

  await phone.page.evaluate(() => (window as unknown as PluginPage).listening.remove());
  await phone.send('App', 'resume');
  expect(await resumed()).toBe(1);
});

journey('a plugin that refuses fails the call with its message and code', async ({ openWallet }) => {
  const phone = await openWallet('iphone');
  phone.plugins['App']!['getInfo'] = () => {
    throw Object.assign(new Error('The phone is locked'), { code: 'LOCKED' });
  };

  const refusal = phone.page.evaluate(() =>
    (window as unknown as PluginPage).Capacitor.Plugins.App.getInfo().then(
      () => 'answered',
      (error: Error & { code: string }) => `${error.message}, ${error.code}`,
    ),
  );

  expect(await refusal).toBe('The phone is locked, LOCKED');
});

journey('a phone can be put away while an intercepted request is under way', async ({ browser, server }) => {
  const silent = createServer().listen(0);
  onTestFinished(() => void silent.close());
  const phone = await Phone.unpack(browser, 'browser');
  await phone.page.goto(server.url);
  await phone.page.route('**/late', async (route) => {
    const url = `http://localhost:${(silent.address() as AddressInfo).port}/`;
    await route.fulfill({ response: await route.fetch({ url }) });
  });

  const asked = once(silent, 'request');
  await phone.page.evaluate(() => void fetch('/late').catch(() => undefined));
  await asked;
  await phone.putAway(); // an error of the handler would now fail the whole run
});
