import { readFileSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { deployment } from '@zerlin/deployment';
import { describe, expect, it } from 'vitest';
import { appSettings, webSettings } from '../packages/deployment/src/settings.ts';
import { settings } from '../packages/deployment/test/made-up-settings.ts';
import { journey } from './journey.ts';

const root = join(import.meta.dirname, '..');

/** All the code of a built edition. */
const codeIn = (folder: string): string =>
  readdirSync(join(root, folder))
    .filter((name) => name.endsWith('.js'))
    .map((name) => readFileSync(join(root, folder, name), 'utf8'))
    .join('\n');

describe('The web edition, which anybody can read', () => {
  const { captcha, googleClientId, imageRecognition, push } = deployment;

  it.each([
    [
      'for users',
      '.cache/production/dist/browser',
      '.cache/production/dist-web/browser',
      [settings.BACKUP_SECRET, ...Object.keys(appSettings).filter((name) => !(name in webSettings))],
    ],
    [
      'for the sandbox',
      'apps/wallet/dist',
      'apps/wallet/dist-web',
      [captcha.v3Key, googleClientId, imageRecognition.deviceId, push.iosKey],
    ],
  ])('is built %s without the settings of the app', (_, app, web, settingsOfApp) => {
    const [code, publicCode] = [codeIn(app), codeIn(web)];

    expect(settingsOfApp.filter((setting) => !code.includes(setting))).toEqual([]);
    expect(settingsOfApp.filter((setting) => publicCode.includes(setting))).toEqual([]);
  });
});

journey.for([
  ['app', undefined],
  ['web edition', 'mainnet.localhost'],
] as const)('A script that slips into the page of the %s does not run', async ([, host], { openWallet }) => {
  const { page } = await openWallet('browser', { host, path: '/12,sesame' });
  await page.locator('app-root *').first().waitFor({ state: 'attached' });

  const title = await page.evaluate(async () => {
    const failed = new Promise((failed) => document.addEventListener('error', failed, { capture: true, once: true }));
    document.body.insertAdjacentHTML('beforeend', '<img src="data:," onerror="document.title = `Stolen`">');
    await failed;
    return document.title;
  });
  expect(title).toBe('Norelle');
});
