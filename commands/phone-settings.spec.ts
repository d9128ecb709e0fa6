import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { phoneSettingsOf } from './phone-settings.ts';

const settings = {
  BRANCH_KEY: 'key_live_0',
  BRANCH_HOSTS: 'wallet.links.example wallet-alternate.links.example',
  MAKER_DOMAIN: 'maker.example',
  PUSH_IOS_KEY: 'B'.repeat(30),
};

it('The phone projects get the version, and a build number that grows with it', () => {
  expect(phoneSettingsOf('2.317.4', settings)).toBe(`BRANCH_KEY = key_live_0
BRANCH_HOST = wallet.links.example
BRANCH_ALTERNATE_HOST = wallet-alternate.links.example
MAKER_DOMAIN = maker.example
PUSH_IOS_KEY = ${settings.PUSH_IOS_KEY}
MARKETING_VERSION = 2.317.4
CURRENT_PROJECT_VERSION = 2317004
`);
});

it('Links of the deep-link service open the app on both phones, and on an iPhone also the wake-up link', () => {
  const read = (file: string): string => readFileSync(join(import.meta.dirname, '../apps/wallet', file), 'utf8');
  const given = phoneSettingsOf('2.317.4', settings);
  const valueOf = (name?: string): string | undefined => new RegExp(`^${name} = (.*)$`, 'm').exec(given)?.[1];

  const domains = [...read('ios/App/App/App.entitlements').matchAll(/<string>applinks:(.*)<\/string>/g)];
  const onIPhone = domains.map(([, domain]) => domain!.replace(/\$\((\w+)\)/, (_, name: string) => valueOf(name)!));
  const gradle = read('android/app/build.gradle');
  const hosts = [...read('android/app/src/main/AndroidManifest.xml').matchAll(/android:host="\$\{(\w+)\}"/g)];
  const onAndroid = hosts.map(([, name]) =>
    valueOf(new RegExp(`${name}: phoneSettings.getProperty\\('(\\w+)'`).exec(gradle)?.[1]),
  );

  expect(onAndroid).toEqual(settings.BRANCH_HOSTS.split(' '));
  expect(onIPhone).toEqual([...onAndroid, 'www.maker.example']);
});

it.each(['2.317', '2.317.0.1', '2.1317.0', '2.317.x', '2..317', 'v2.317.0', '2.317.0 ', ''])(
  '"%s" is no version',
  (version) => {
    expect(() => phoneSettingsOf(version, settings)).toThrow('three numbers such as 2.317.0');
  },
);
