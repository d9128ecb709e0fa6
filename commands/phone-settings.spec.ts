import { expect, it } from 'vitest';
import { phoneSettingsOf } from './phone-settings.ts';

it('The phone projects get the version, and a build number that grows with it', () => {
  expect(phoneSettingsOf('2.317.4', 'key_live_0')).toBe(`BRANCH_KEY = key_live_0
MARKETING_VERSION = 2.317.4
CURRENT_PROJECT_VERSION = 2317004
`);
});

it.each(['2.317', '2.317.0.1', '2.1317.0', '2.317.x', '2..317', 'v2.317.0', '2.317.0 ', ''])(
  '"%s" is no version',
  (version) => {
    expect(() => phoneSettingsOf(version, 'key_live_0')).toThrow('three numbers such as 2.317.0');
  },
);
