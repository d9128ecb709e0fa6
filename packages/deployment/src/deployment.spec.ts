import { afterEach, describe, expect, it, vi } from 'vitest';
import { settings } from '../test/made-up-settings.ts';
import { production } from './production.ts';
import { appSettings, readSettings, unusedSettings } from './settings.ts';

describe('The deployment', () => {
  afterEach(() => {
    vi.unstubAllGlobals();
    vi.resetModules();
  });

  it('is the sandbox, on the page’s own origin, unless the build says otherwise', async () => {
    const { deployment } = await import('./index.ts');

    expect(deployment.name).toBe('sandbox');
    expect(deployment.services.indexing).toBe('/sandbox/indexing');
  });

  it('is production, with the secrets that the build was given', async () => {
    vi.stubGlobal('PRODUCTION_SETTINGS', JSON.stringify(readSettings(appSettings, { ...settings, OTHER: 'x' })));
    const { deployment } = await import('./index.ts');

    expect(deployment.name).toBe('production');
    expect(deployment.services.indexing).toBe('https://indexing.maker.example');
    expect(deployment.backupSecret).toBe(settings.BACKUP_SECRET);
    // Each of these could be taken for another one.
    expect(deployment).toMatchObject({
      captcha: { v2Key: settings.CAPTCHA_V2_KEY },
      push: { iosKey: settings.PUSH_IOS_KEY },
      roomChains: { contracts: { 137: settings.POLYGON_ROOM_CONTRACT } },
      walletRewardAddress: settings.WALLET_REWARD_ADDRESS,
      certificateLinkHosts: { norelle: [`certificates.${settings.BRAND_DOMAIN}`] },
    });
    expect(JSON.stringify(deployment)).not.toMatch(/sandbox|localhost|undefined/);
  });

  it.each([
    [undefined, []],
    ['https://one.example https://two.example:8443', ['https://one.example', 'https://two.example:8443']],
  ])('takes %s for the origins of partners', (given, origins) => {
    const all = readSettings(appSettings, { ...settings, CUSTODIAL_PARTNER_ORIGINS: given });

    expect(production(all).custodialPartnerOrigins).toEqual(origins);
  });

  it.each([
    [undefined, []],
    ['https://one.example/schemas https://two.example', ['https://one.example/schemas', 'https://two.example']],
  ])('trusts the schemas at %s beside the maker’s own', (given, addresses) => {
    const all = readSettings(appSettings, { ...settings, TRUSTED_SCHEMAS: given });

    expect(production(all).trustedSchemas).toEqual(['https://schemas.maker.example', ...addresses]);
  });

  it.each([
    ['GOOGLE_CLIENT_ID', `12345678901-${'g'.repeat(32)}.apps.example`],
    ['GOOGLE_CLIENT_ID', `1234567890123-${'g'.repeat(32)}.apps.example`],
    ['CHAT_HOOK', 'T0123456789/B0123456789'],
  ])('takes for %s ids of any length: %s', (name, value) => {
    expect(readSettings(appSettings, { ...settings, [name]: value })).toHaveProperty(name, value);
  });

  it.each([
    ['CUSTODIAL_PARTNER_ORIGINS', 'https://one.example/'],
    ['TRUSTED_SCHEMAS', 'http://one.example'],
    ['TRUSTED_SCHEMAS', 'https://one.example/version2'], // the display would look for a version in it
    // Capitals are a checksum, and the chain library refuses an address that they don't fit.
    ['BRAND_REWARD_ADDRESS', `0x${'A'.repeat(40)}`],
    ['POLYGON_ROOM_CONTRACT', '0x5aaeb6053F3E94C9b9A09f33669435E7Ef1BeAed'],
  ])('does not take for %s %s', (name, value) => {
    expect(() => readSettings(appSettings, { ...settings, [name]: value })).toThrow(`${name} is mistyped`);
  });

  it('can be built with what stands in for the settings of features that are switched off', () => {
    expect(readSettings(appSettings, { ...settings, ...unusedSettings })).toMatchObject(unusedSettings);
  });

  it('does not take one domain for the maker and the brand, as each has links at `certificates.`', () => {
    const wrong = { ...settings, BRAND_DOMAIN: settings.MAKER_DOMAIN };
    expect(() => readSettings(appSettings, wrong)).toThrow('BRAND_DOMAIN is the same');
  });

  it('says what is wrong with which settings, and what they should be, but none of their values', () => {
    const given = { ...settings, BACKUP_SECRET: 'too short', PUSH_IOS_KEY: undefined, CHAT_HOK: 'a/b' };

    expect(() => readSettings(appSettings, given, ['BACKUP_SECRET', 'CHAT_HOK'])).toThrow(
      /\.\n.*BACKUP_SECRET is mistyped: 64 hex.*\n.*PUSH_IOS_KEY is missing: 30 hex.*\n.*CHAT_HOK is unknown$/,
    );
  });
});
