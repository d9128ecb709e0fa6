import { afterEach, describe, expect, it, vi } from 'vitest';
import { production, readProductionSettings } from './production.ts';

const address = `0x${'a'.repeat(40)}`;
const settings = {
  MAKER_DOMAIN: 'maker.example',
  BRAND_DOMAIN: 'brand.example',
  BACKUP_SECRET: 'b'.repeat(64),
  PASSPHRASE_SECRET: `0x${'c'.repeat(64)}`,
  APP_STORE_ID: '123456789',
  ANALYTICS_KEY: 'd'.repeat(32),
  ANALYTICS_HOST: 'analytics.example',
  CAPTCHA_V2_KEY: 'e'.repeat(40),
  CAPTCHA_V3_KEY: 'f'.repeat(40),
  CONTACT_FORM_ACCOUNT: '1234567',
  CONTACT_FORM_FRENCH: '00000000-0000-4000-8000-000000000001',
  CONTACT_FORM_ENGLISH: '00000000-0000-4000-8000-000000000002',
  ERROR_REPORTS_DSN: `https://${'a'.repeat(32)}@errors.example/1`,
  IMAGE_RECOGNITION_PRODUCT: 'product-1',
  IMAGE_RECOGNITION_DEVICE: 'device-1',
  GOOGLE_CLIENT_ID: `123456789012-${'g'.repeat(32)}.apps.example`,
  PUSH_ANDROID_KEY: 'A'.repeat(30),
  PUSH_IOS_KEY: 'B'.repeat(30),
  WALLETCONNECT_PROJECT_ID: 'c'.repeat(32),
  POLYGON_ROOM_CONTRACT: address,
  MUMBAI_ROOM_CONTRACT: address,
  ROOMS_NODES: 'https://nodes.example/0123456789',
  ETHEREUM_NODES_DOMAIN: 'nodes.example',
  ETHEREUM_NODES_PROJECT: 'd'.repeat(32),
  RESELLER_ADDRESS: address,
  WALLET_REWARD_ADDRESS: address,
  BRAND_REWARD_ADDRESS: address,
};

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
    vi.stubGlobal('PRODUCTION_SETTINGS', JSON.stringify(readProductionSettings({ ...settings, OTHER: 'x' })));
    const { deployment } = await import('./index.ts');

    expect(deployment.name).toBe('production');
    expect(deployment.services.indexing).toBe('https://indexing.maker.example');
    expect(deployment.backupSecret).toBe(settings.BACKUP_SECRET);
    expect(JSON.stringify(deployment)).not.toMatch(/sandbox|localhost|undefined/);
  });

  it.each([
    [undefined, []],
    ['https://one.example https://two.example:8443', ['https://one.example', 'https://two.example:8443']],
  ])('takes %s for the origins of partners', (given, origins) => {
    const all = readProductionSettings({ ...settings, CUSTODIAL_PARTNER_ORIGINS: given });

    expect(production(all).custodialPartnerOrigins).toEqual(origins);
    const wrong = { ...settings, CUSTODIAL_PARTNER_ORIGINS: 'https://one.example/' };
    expect(() => readProductionSettings(wrong)).toThrow(/: CUSTODIAL_PARTNER_ORIGINS$/);
  });

  it('names the settings that are missing or malformed, and none of their values', () => {
    const given = { ...settings, BACKUP_SECRET: 'too short', PUSH_IOS_KEY: undefined };

    expect(() => readProductionSettings(given)).toThrow(/: BACKUP_SECRET, PUSH_IOS_KEY$/);
  });
});
