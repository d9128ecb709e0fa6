/*
 * Examines finished builds as text on the disk: which settings the scripts contain, where their
 * source maps lead, and what the iOS project is given. It builds nothing, so the folders must be
 * there beforehand, or reading them throws. The last journey instead opens each edition in a
 * browser and inserts a handler into its page.
 */
import { readFileSync, readdirSync } from 'node:fs';
import { SourceMap, type SourceMapPayload } from 'node:module';
import { join } from 'node:path';
import { deployment } from '@zerlin/deployment';
import { describe, expect, it } from 'vitest';
import wallet from '../apps/wallet/package.json' with { type: 'json' };
import { appSettings, webSettings } from '../packages/deployment/src/settings.ts';
import { settings } from '../packages/deployment/test/made-up-settings.ts';
import { passportCode } from './chunks.ts';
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
      '.cache/production/app',
      '.cache/production/web',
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

    // Each setting must first be found in the app. Otherwise one that was renamed or dropped would
    // be missing from the web edition too, and the next check would prove nothing.
    expect(settingsOfApp.filter((setting) => !code.includes(setting))).toEqual([]);
    expect(settingsOfApp.filter((setting) => publicCode.includes(setting))).toEqual([]);
  });
});

it.each(['app', 'web'])('The source of the %s is found by source maps, which its users don’t get', (edition) => {
  const release = join(root, '.cache/production');
  const scripts = readdirSync(join(release, edition)).filter((name) => name.endsWith('.js'));
  // Goes from a text to its script, line and column, the last two counted from zero as `findEntry`
  // wants, and through the map to the source. The text must stand on a single line.
  const sourceOf = (text: string): string => {
    const script = scripts.find((name) => readFileSync(join(release, edition, name), 'utf8').includes(text))!;
    const lines = readFileSync(join(release, edition, script), 'utf8').split('\n');
    const line = lines.findIndex((code) => code.includes(text));
    const map = readFileSync(join(release, 'source-maps', edition, `${script}.map`), 'utf8');
    const entry = new SourceMap(JSON.parse(map) as SourceMapPayload).findEntry(line, lines[line]!.indexOf(text));
    return 'originalSource' in entry ? entry.originalSource : '';
  };

  expect(sourceOf(passportCode)).toMatch(/features\/passport\/[\w/.-]+\.ts$/);
  expect(codeIn(`.cache/production/${edition}`)).not.toContain('sourceMappingURL');
  expect(readdirSync(join(release, edition)).filter((name) => name.endsWith('.map'))).toEqual([]);
});

it('The iOS app gets its version, and the keys of its links and notices, from the build', () => {
  const read = (file: string): string => readFileSync(join(root, file), 'utf8');
  const given = read('.cache/production/phones.xcconfig') + read('apps/wallet/ios/App/App.xcodeproj/project.pbxproj');
  const asked = [...read('apps/wallet/ios/App/App/Info.plist').matchAll(/\$\((\w+)\)/g)].map(([, name]) => name!);

  // A name counts as given if a line starts with it and has at least one character after the
  // equals sign and space; an empty value leaves it in the list.
  expect(asked.filter((name) => !new RegExp(`^\\s*${name} = .`, 'm').test(given))).toEqual(['EXECUTABLE_NAME']); // Xcode's own
  // The line break at the end keeps version 1.2 from matching 1.2.3.
  expect(given).toContain(`MARKETING_VERSION = ${wallet.version}\n`);
});

journey.for([
  ['app', undefined],
  ['web edition', 'mainnet.localhost'],
] as const)('A script that slips into the page of the %s does not run', async ([, host], { openWallet }) => {
  const { page } = await openWallet('browser', { host, path: '/12,sesame' });
  await page.locator('app-root *').first().waitFor({ state: 'attached' });

  const title = await page.evaluate(async () => {
    // An image's error doesn't bubble, so the listener needs `capture`, and must be there before
    // the image.
    const failed = new Promise((failed) => document.addEventListener('error', failed, { capture: true, once: true }));
    // A script element inserted this way would not run in any case, hence the handler. `data:,` is
    // no image, so it fails without the network.
    document.body.insertAdjacentHTML('beforeend', '<img src="data:," onerror="document.title = `Stolen`">');
    await failed;
    return document.title;
  });
  expect(title).toBe('Norelle');
});
