import { join } from 'node:path';
import { Phone } from '@zerlin/sandbox/phone';
import { expect, onTestFinished } from 'vitest';
import { journey } from './journey.ts';
import { serveWallet } from './server.ts';
import { windTo } from './wallet.ts';

journey.for([
  ['app', 'app', 'http://localhost/', 'Your collection could not be loaded', /captcha.*forms/],
  [
    'web edition',
    'web',
    'https://mainnet.maker.example/12,sesame',
    'This NFT does not exist or is not reachable',
    /^[^:]*$/, // scripts of its own origin
  ],
] as const)(
  'The %s that is built for users starts, and says that it can’t reach its servers',
  async ([, folder, address, message, scriptSources], { browser }) => {
    const server = await serveWallet(join(import.meta.dirname, '../.cache/production', folder));
    onTestFinished(() => server.close());
    const phone = await Phone.unpack(browser, 'browser');
    const { page } = phone;
    onTestFinished(() => phone.putAway());
    await page.clock.install();
    await page.route(new URL('/**', address).href, async (route) => {
      const { pathname } = new URL(route.request().url());
      await route.fulfill({ response: await route.fetch({ url: server.url + pathname }) });
    });

    await page.goto(address);
    await windTo(phone, message, 5000); // the wallet tries for half a minute
    const policy = await page.locator('meta[http-equiv="Content-Security-Policy"]').getAttribute('content');
    expect(policy!.split(';')[0]).toMatch(scriptSources);
  },
);
