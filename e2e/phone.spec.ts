import type { App as AppPlugin } from '@capacitor/app';
import { expect } from 'vitest';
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
