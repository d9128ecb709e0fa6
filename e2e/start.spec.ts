import type { Device } from '@zerlin/sandbox/phone';
import { describe, expect } from 'vitest';
import { journey } from './journey.ts';

const getInfo = () => ({ version: '7.8.9', build: '4711' });

describe('The wallet starts', () => {
  journey.for<[Device, string]>([
    ['android', 'Version: 7.8.9 | Build number: 4711'],
    ['iphone', 'Version: 7.8.9 | Build number: 4711'],
    ['browser', 'Version: 2.316.0 | Build number: 2.316.0'],
  ])('on %s, with an empty collection and the installed version', async ([device, version], { openWallet }) => {
    const phone = await openWallet(device, { plugins: { App: { getInfo } } });

    await phone.page.getByRole('heading', { name: 'It seems that you have nothing in your wallet' }).waitFor();
    await phone.page.getByText(version).waitFor();

    expect(new URL(phone.page.url()).pathname).toBe('/tab/brand-list');
    expect(phone.calls.map(({ plugin, method }) => `${plugin}.${method}`)).toEqual(
      device === 'browser' ? [] : ['App.getInfo'],
    );
    expect(phone.errors).toEqual([]);
  });
});
